#include "combat/hit/elementDamage.h"

#include <algorithm>
#include <cmath>

#include "base/combatConst.h"
#include "combat/buff/buffDataMgr.h"
#include "combat/fighter/fighter.h"
#include "combat/hit/damageRow.h"
#include "combat/hit/damageRules.h"
#include "combat/hit/weakness.h"

namespace {

// The names of attributes, which a fighter may lack.
struct WeaponTerm {
  Name attack, defence, ignore;
  Name point;  // the percent of the skill's damage that it carries; without one, all
};
struct ElementTerm {
  Name attack, defence, ignore;
  Name flag;  // above 0, melee hits have it
  Name word;  // as the AttackAttr of shots that have it
};

const WeaponTerm kMeleeTerms[] = {{"MeleeAtk", "MeleeDefRate", "IgnMeleeDefRate", {}}};
const WeaponTerm kRangeTerms[] = {{"RangeAtk", "RangeDefRate", "IgnRangeDefRate", {}}};
const WeaponTerm kMeleePartTerms[] = {
    {"MeleePierce", "MeleePierceDefRate", "IgnMeleeDefRate", "MeleePiercePoint"},
    {"MeleeBreak", "MeleeBreakDefRate", "IgnMeleeDefRate", "MeleeBreakPoint"},
    {"MeleeCut", "MeleeCutDefRate", "IgnMeleeDefRate", "MeleeCutPoint"}};
const WeaponTerm kRangePartTerms[] = {
    {"RangePierce", "RangePierceDefRate", "IgnRangeDefRate", "RangePiercePoint"},
    {"RangeBreak", "RangeBreakDefRate", "IgnRangeDefRate", "RangeBreakPoint"}};
// In the order of their numbers, from 1.
const ElementTerm kElementTerms[] = {
    {"FireAtk", "FireDefRate", "IgnFireDefRate", "FireFlag", "火"},
    {"IceAtk", "IceDefRate", "IgnIceDefRate", "IceFlag", "冰"},
    {"ThunderAtk", "ThunderDefRate", "IgnThunderDefRate", "ThunderFlag", "雷"},
    {"WindAtk", "WindDefRate", "IgnWindDefRate", "WindFlag", "风"}};
constexpr int kNoElement = 100, kNoElementOnMachine = 101;

// What sets the cases apart.
struct ElementCase {
  bool isMelee;
  std::span<const WeaponTerm> weapon;
  double factor;  // of each attack
  // Every element that the attacker has counts, and each carries the skill's damage.
  bool isFlat = false;
  bool capsDefence = false;
  bool zeroShows = false;  // an element that does no damage may be the one of the hit
};

double NumberOf(const clsCoreObj& object, Name attribute) {
  return object.GetByName(attribute).Number();
}

bool IsMeleeAttacker(const clsBaseFighter& Attacker) {
  return Attacker.GetWeaponType().Empty() || Attacker.GetWeaponType() == WEAPON_TYPE::MELEE;
}

// Fills Damage, OriDamage and EleEff.
void SumElements(const clsBaseFighter& Attacker, const clsCoreObj& defender, const ElementCase& way,
                 HitInfo& hit) {
  // Gives the damage of a term that the attacker has.
  const auto add = [&](const auto& term, double skillShare,
                       double piercing) -> std::optional<double> {
    const double attack = Attacker.GetByName(term.attack).Number(-1);
    if (attack < 0 || (attack == 0 && way.isFlat)) return {};
    const double rate = NumberOf(defender, term.defence);
    const double defence = (way.capsDefence ? std::min(rate, 1.0) : rate) * (1 - piercing / 100) *
                           (1 - NumberOf(Attacker, term.ignore) / 100);
    const double raw = attack * way.factor + hit.SkillBaseDamage * skillShare;
    hit.OriDamage += raw;
    hit.Damage += raw * (1 - defence);
    return raw * (1 - defence);
  };

  for (const WeaponTerm& term : way.weapon) {
    add(term, term.point.Empty() ? 1 : NumberOf(Attacker, term.point) / 100,
        hit.ArmourPiercingRate);
  }
  std::optional<double> best;
  for (int number = 1; number <= std::ssize(kElementTerms); ++number) {
    const ElementTerm& term = kElementTerms[number - 1];
    const bool isOn = way.isMelee ? NumberOf(Attacker, term.flag) > 0 : hit.AttackAttr == term.word;
    if (!isOn && !way.isFlat) continue;
    const std::optional<double> damage = add(term, way.isFlat ? 1 : 0, 0);
    if (!damage || damage <= best || *damage < 0 || (*damage == 0 && !way.zeroShows)) continue;
    best = damage;
    hit.EleEff = number;
  }
}

// The rolls. Gives the factor of the damage row, or none for a miss.
std::optional<double> BeginElementHit(clsBaseFighter& Attacker, clsBaseFighter& body,
                                      HitInfo& hit) {
  hit.Damage = hit.OriDamage = hit.AttkRecover = 0;
  BuffProcess(Attacker, body, hit);
  hit.IsMiss = !RollsHit(Attacker, body);
  if (hit.IsMiss) return {};
  hit.IsCrit = RollsUnder((Attacker.GetCritRate() + hit.CritPerc) * 100);
  hit.EleEff = body.GetIsMachine() ? kNoElementOnMachine : kNoElement;
  return DamageRow::Of(hit.DamageId).BoxFactor / 100;
}

double CritShare(const clsBaseFighter& Attacker) {
  return (HitConst::kTable->critBase + NumberOf(Attacker, "CritFactorDelta"_n)) / 100;
}

double EndElementHit(const clsBaseFighter& Attacker, const clsCoreObj& defender, HitInfo& hit) {
  hit.Damage =
      std::ceil(hit.Damage * (1 + Attacker.GetMonsterDamage()) * (1 + Attacker.GetAllDamageAdd()) *
                (1 - NumberOf(defender, "AllDamageReduce"_n)));
  hit.OriDamage = std::ceil(hit.OriDamage);
  hit.AttkRecover = NumberOf(Attacker, "SuckBlood"_n) * hit.Damage;
  return hit.Damage;
}

void MeetGuard(const clsBaseFighter& Attacker, const clsBaseFighter& target, HitInfo& hit) {
  if (target.hits.Parries(hit)) {
    hit.Damage *=
        (1 - NumberOf(target, "ParryFactor"_n)) * (1 - NumberOf(Attacker, "IgnParryRate"_n) / 100);
    hit.IsParry = true;
  } else if (hit.IsIgnoreParry && (target.IsInParryState() || target.immunity.GetMinNoHitAct())) {
    hit.IsBDefend = true;
  }
}

}  // namespace

double CalculateDamage(clsBaseFighter& Attacker, clsBaseFighter& target, HitInfo& hit) {
  const std::optional<double> box = BeginElementHit(Attacker, target, hit);
  if (!box) return 0;
  const bool isMelee = IsMeleeAttacker(Attacker);
  const double crit = hit.IsCrit ? CritShare(Attacker) : 1;
  SumElements(Attacker, target,
              {.isMelee = isMelee,
               .weapon = isMelee ? kMeleeTerms : kRangeTerms,
               .factor = *box * crit * (isMelee ? hit.SkillHurtFactor : hit.DamageRate / 100),
               .capsDefence = true,
               .zeroShows = !isMelee},
              hit);
  if (hit.noDamage) hit.Damage = hit.OriDamage = 0;
  BuffDamageCalculate(Attacker, target, hit);
  MeetGuard(Attacker, target, hit);
  return hit.Damage = std::max(EndElementHit(Attacker, target, hit), 1.0);
}

double CalculatePartDamage(clsBaseFighter& Attacker, clsBaseFighter& body, const clsCoreObj& part,
                           HitInfo& hit) {
  const std::optional<double> box = BeginElementHit(Attacker, body, hit);
  if (!box) return 0;
  double factor = *box * (hit.IsCrit ? 1 + CritShare(Attacker) : 1);
  if (part.GetByName("WeakFlag"_n) == 1) {
    hit.IsWeakPoint = true;
    factor *= WeakPointFactor(Attacker);
  }

  const bool isMelee = IsMeleeAttacker(Attacker);
  ElementCase way{.isMelee = isMelee,
                  .weapon = isMelee ? kMeleeTerms : kRangeTerms,
                  .factor = factor * (isMelee ? 1 : hit.DamageRate / 100)};
  if (!Attacker.IsPlayer()) {
    way.isFlat = true;
    way.zeroShows = isMelee;
  } else if (isMelee) {
    way.weapon = kMeleePartTerms;
    way.factor *= hit.SkillHurtFactor;
  } else {
    way.weapon = kRangePartTerms;
  }
  SumElements(Attacker, part, way, hit);
  BuffDamageCalculate(Attacker, body, hit);
  hit.IsParry = false;
  return EndElementHit(Attacker, part, hit);
}
