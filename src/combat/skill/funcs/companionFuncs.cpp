/*
 * Works out what companions, their buffs and their talents do to damage, to damage taken and to
 * critical hits, and answers table queries about talents, health and the current hit. The damage
 * side returns a factor and also adds percents to the hit itself, so calling it twice for one hit
 * adds them twice. The hurt and critical sides only read. Talents are looked up through
 * TalentOwner, which finds the player whose talents count; without one, talents give 0 and the
 * cooldown factor is 1.
 */
#include "combat/skill/funcs/companionFuncs.h"

#include <algorithm>
#include <cmath>

#include "base/rule/ruleBook.h"
#include "combat/battle/stage/stage.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/monster.h"
#include "combat/fighter/player.h"
#include "combat/fighter/roster.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "combat/skill/skillInfo.h"
#include "combat/skill/skillInterFace.h"
#include "world/action/actionComp.h"

namespace SkillFuncs {

namespace {

// The companions that have passives of their own, with their buffs and talents.
namespace banner {
// In these namespaces kId is compared with the id of a fighter. Below it stand buff ids first and
// then talent ids, which are different number ranges and must not be mixed.
constexpr int kId = 35019;
constexpr int kRaised = 1368, kShelters = 1369, kInspires = 1370, kExposes = 1372;
constexpr int kDamage = 261, kShelter = 263, kCritDamage = 265, kBossDamage = 268;
}  // namespace banner
namespace stances {
constexpr int kId = 35021;
constexpr int kGuard = 1425, kAssault = 1426, kCows = 1429, kBraced = 1433;
constexpr int kHardened = 1501, kHoned = 1502;
constexpr int kCowing = 284, kBracing = 285, kGuardDamage = 286, kAssaultDamage = 292;
constexpr int kHoning = 294;
}  // namespace stances
namespace frenzy {
constexpr int kId = 35004, kRaging = 10026, kToughness = 132;
}
namespace curse {
constexpr int kId = 35022, kWeakens = 1488, kDepth = 301;
}
// Buffs that anybody may have.
constexpr int kOpensFights = 70005, kLastStand = 70007, kInAura = 10029;
constexpr int kPlainBonuses[] = {10109, 10160};

// Turns a reduction in percent into a factor: 25 gives 0.75. Above 100 it would turn negative, so
// a sum that can grow needs a cap before it comes here.
double Less(double percent) { return (100 - percent) / 100; }

int StacksOf(const clsBaseFighter& fighter, int BuffId) {
  return fighter.GetBuffMgr().GetBuffMergeCountById(BuffId);
}

// The best among all who play that companion.
double TeamTalentValue(int MercenaryId, int TalentId) {
  // Starting from 0 means that nobody playing the companion gives 0.
  double best = 0;
  roster().ForEach([&](clsBaseFighter& fighter) {
    if (fighter.GetUseMid() == MercenaryId) best = std::max(best, TalentValue(fighter, TalentId));
  });
  return best;
}

// The assault stance joins the other additive bonuses, while the guard stance gives a factor of
// its own. A talent of 10 adds 0.5 in assault; in guard it gives 0.5, or 0.75 in synchronous PVP.
// With both buffs, assault counts.
double StanceDamageFactor(clsBaseFighter& A, double& additive) {
  using namespace stances;
  double factor = 1;
  if (A.HasBuff(kAssault)) {
    additive += (40 + TalentValue(A, kAssaultDamage)) / 100;
  } else if (A.HasBuff(kGuard)) {
    const double talent = TalentValue(A, kGuardDamage);
    factor = (stage::IsSyncPVPStage() ? 70 + talent / 2 : 40 + talent) / 100;
  }
  // Each stack is worth a twentieth of the talent in percent: 4 stacks with a talent of 10 give 2
  // percent, a factor of 1.02.
  if (A.HasBuff(kHoned)) factor *= (100 + StacksOf(A, kHoned) * TalentValue(A, kHoning) / 20) / 100;
  return factor;
}

double StanceHurtFactor(clsBaseFighter& H) {
  using namespace stances;
  const bool isPvp = stage::IsSyncPVPStage();
  // Assault makes the fighter take a quarter more, no stance changes nothing, and guard halves the
  // damage, or takes off a quarter in PVP.
  double factor = H.HasBuff(kAssault) ? 1.25 : !H.HasBuff(kGuard) ? 1 : isPvp ? 0.75 : 0.5;
  if (H.HasBuff(kBraced)) factor *= Less(TalentValue(H, kBracing)) / (isPvp ? 2 : 1);
  // One percent less for each stack, so 5 stacks give 0.95.
  return factor * Less(StacksOf(H, kHardened));
}

// Percent by which buffs on an attacker weaken it.
double WeaknessOf(const clsBaseFighter& A) {
  // This buff hides the curse below; the two never add up.
  if (A.HasBuff(stances::kCows)) return TeamTalentValue(stances::kId, stances::kCowing);
  if (!A.HasBuff(curse::kWeakens)) return 0;
  const clsBuffObj* const held = A.GetBuffMgr().GetBuffById(curse::kWeakens);
  double depth = 0;
  // Without a known caster the best talent on the roster stands in. If the caster is named but
  // can't be found, the depth stays 0 and the base of 10 remains.
  if (!held || held->args.CasterFid == 0) {
    depth = TeamTalentValue(curse::kId, curse::kDepth);
  } else if (clsBaseFighter* const caster = FindFighter(held->args.CasterFid)) {
    depth = TalentValue(*caster, curse::kDepth);
  }
  // The base is 10 percent and the cap 40, so a talent of 35 gives 40 and not 45.
  return std::min(depth + 10, 40.0);
}

// ---- Queries

double TalentSum(SkillContext& context, const OneOrList<int>& TalentIds) {
  double sum = 0;
  for (const int id : TalentIds) sum += TalentValue(context.Attacker, id);
  return sum;
}

// Whom somebody has summoned strikes with his talents. One for hire has none.
std::pair<bool, double> SkillTalents(SkillContext& context, GiftType TalentType) {
  clsBaseFighter& striker = context.Attacker;
  // Only a monster is traced to its summoner. A striker without one is looked up as itself.
  clsBaseFighter* const summoner = striker.IsMonsterFighter() ? striker.GetOwnerFighter() : nullptr;
  const clsPlayer* const owner = TalentOwner(summoner ? *summoner : striker);
  if (!owner) return {false, 0};
  const auto [has, sum] = SkillInterFace::GetArgs(*owner, context.Skill.LearntId(), TalentType);
  return {has, sum};
}

// What its talents leave of a cooldown, and its level of that of a skill that strikes nobody.
double CoolDownFactor(SkillContext& context) {
  const clsPlayer* const owner = TalentOwner(context.Attacker);
  if (!owner) return 1;
  const int skill = context.Skill.LearntId();
  const double level =
      context.Skill.StrikesFoes() ? 0 : SkillInterFace::GetSkillSubCD(*owner, skill);
  // The two reductions multiply. A skill that strikes nobody, with 10 from its level and 20 from
  // talents, keeps 0.9 times 0.8, which is 0.72 of its cooldown. One that strikes foes keeps 0.8.
  return Less(level) * Less(SkillInterFace::GetArgs(*owner, skill, GiftType::SubCD).value);
}

// The flag tells a talent that is missing from one whose value is 0.
std::pair<bool, double> OneTalent(SkillContext& context, int TalentId) {
  const clsPlayer* const owner = TalentOwner(context.Attacker);
  if (!owner) return {false, 0};
  const auto [has, value] = SkillInterFace::GetArgsByGiftId(*owner, TalentId);
  return {has, value};
}

double FixedDefence(SkillContext& context) {
  const clsPlayer* const owner = TalentOwner(context.Attacker);
  return owner ? SkillInterFace::GetSkillDefense(*owner, context.Skill.SkillId) : 0;
}

double HpPercentOf(clsBaseFighter* Target) {
  // Rounded up, so a fighter with a sliver of health left doesn't read as 0. The test of the
  // maximum keeps the division from running on 0.
  return Target && Target->GetMaxHp() > 0 ? std::ceil(Target->GetHp() * 100 / Target->GetMaxHp())
                                          : 0;
}

double OwnHp(SkillContext& context) { return context.Attacker.GetHp(); }
double OwnMaxHp(SkillContext& context) { return context.Attacker.GetMaxHp(); }
int OwnMasteryLv(SkillContext& context) { return context.Attacker.GetMasteryLv(); }

std::optional<int> CurAtkBoxIndex(SkillContext& context, int AnimIndex) {
  const clsBaseFighter& Attacker = context.Attacker;
  // The box index means something only within its own animation, so during any other the answer is
  // empty.
  if (Attacker.GetActionComp().GetActionIndex() != AnimIndex) return {};
  return Attacker.strikes.m_CurAtkBoxIndex;
}

bool IsInState(clsBaseFighter* Target, ActState state) {
  return Target && Target->GetState() == state;
}

bool IsCritHit(SkillContext& context) { return context.Hit.IsCrit; }
bool IsHitOfMissile(SkillContext& context, int MissileId) {
  return context.Hit.MissileId == MissileId;
}

}  // namespace

// A mercenary uses the talents of the player who owns it, and a player its own. For everybody else
// the result is null, which callers have to test.
clsPlayer* TalentOwner(clsBaseFighter& fighter) {
  if (fighter.IsMercenary()) return AsPlayer(fighter.GetOwnerFighter());
  return fighter.IsPlayer() ? AsPlayer(&fighter) : nullptr;
}

double TalentValue(clsBaseFighter& fighter, int TalentId) {
  const clsPlayer* const owner = TalentOwner(fighter);
  return owner ? SkillInterFace::GetArgsByGiftId(*owner, TalentId).value : 0;
}

double CompanionDamageFactor(SkillContext& context) {
  const auto& [A, H, Skill, Hit] = context;
  // Needs at least 70 percent of health on the one being hit. Multiplying both sides avoids a
  // division by the maximum.
  if (A.HasBuff(kOpensFights) && H.GetHp() * 100 >= H.GetMaxHp() * 70) Hit.PassiveDamageAdd += 40;
  for (const int buff : kPlainBonuses) {
    if (A.HasBuff(buff)) Hit.PassiveDamageAdd += 20;
  }
  if (H.HasBuff(banner::kExposes)) Hit.PassiveDamageAdd += 20;

  // These bonuses add up before they multiply: the aura gives 1.2 and a banner buff makes it 1.4.
  // Having both banner buffs adds the 0.2 once.
  double additive = A.HasBuff(kInAura) ? 1.2 : 1;
  if (A.HasBuff(banner::kRaised) || A.HasBuff(banner::kInspires)) additive += 0.2;
  if (A.HasBuff(banner::kRaised)) {
    const clsMonster* const monster = H.IsMonster() ? AsMonster(&H) : nullptr;
    Hit.PassiveDamageAdd += TalentValue(A, banner::kDamage);
    // The boss talent comes on top of the general one, and only against a monster with this flag.
    if (monster && monster->GetIsBossHpStrand()) {
      Hit.PassiveDamageAdd += TalentValue(A, banner::kBossDamage);
    }
  }

  double factor = 1;
  // Has to run before the product at the end, since it may raise `additive` as well as return a
  // factor.
  if (A.GetId() == stances::kId) factor = StanceDamageFactor(A, additive);
  if (A.GetId() == frenzy::kId && A.HasBuff(frenzy::kRaging)) {
    // A mastery level of 10 gives 150 percent, a factor of 1.5. The 3.0 keeps the division out of
    // whole numbers.
    factor = (120 + 3.0 * A.GetMasteryLv()) / 100;
  }
  return factor * additive;
}

double CompanionHurtFactor(SkillContext& context) {
  const auto& [A, H, Skill, Hit] = context;
  double factor = H.HasBuff(kLastStand) && H.GetHp() * 100 <= H.GetMaxHp() * 30 ? 0.5 : 1;
  if (const bool isSheltered = H.HasBuff(banner::kShelters);
      isSheltered || H.HasBuff(banner::kRaised)) {
    // The cap leaves at least a tenth of the damage. A talent of 20 lets 0.3 through for the
    // sheltered and 0.4 for one who only has the raised banner, as that counts half the talent.
    // With both buffs the shelter decides.
    const double talent = std::min(TeamTalentValue(banner::kId, banner::kShelter), 40.0);
    factor *= (50 - (isSheltered ? talent : talent / 2)) / 100;
  }
  factor *= Less(WeaknessOf(A));

  // The stances and the frenzy belong to different companions, so at most one of them applies.
  if (H.GetId() == stances::kId) return factor * StanceHurtFactor(H);
  if (H.GetId() != frenzy::kId || !H.HasBuff(frenzy::kRaging)) return factor;
  // A negative talent counts as 0, so it can't make the fighter take more.
  return factor * Less(std::max(TalentValue(H, frenzy::kToughness), 0.0));
}

std::pair<double, double> CompanionCrit(SkillContext& context) {
  const clsBaseFighter& A = context.Attacker;
  const double chance = 3 * StacksOf(A, banner::kExposes);
  if (!A.HasBuff(banner::kRaised) && !A.HasBuff(banner::kInspires)) return {chance, 0};
  // The first number is added chance in percent, the second added critical damage. The latter is
  // the best talent among those who play the banner's companion, not necessarily the attacker's
  // own.
  return {chance + 25, TeamTalentValue(banner::kId, banner::kCritDamage)};
}

void AddCompanionFuncs(RuleBook<SkillContext>& book) {
  book.Add<CompanionDamageFactor>("佣兵伤害被动检测");
  book.Add<CompanionHurtFactor>("佣兵受伤被动检测");
  book.Add<CompanionCrit>("佣兵额外暴击检测");
  book.Add<TalentSum>("天赋加值");
  book.Add<SkillTalents>("天赋加成");
  book.Add<CoolDownFactor>("冷却系数");
  book.Add<OneTalent>("天赋加成测试");
  book.Add<FixedDefence>("固定防御");
  book.Add<HpPercentOf>("当前生命比例");
  book.Add<OwnHp>("当前生命");
  book.Add<OwnMaxHp>("最大生命");
  book.Add<OwnMasteryLv>("精通等级");
  book.Add<CurAtkBoxIndex>("当前攻击盒索引", {1});
  book.Add<IsInState>("是否有状态");
  book.Add<IsCritHit>("是否暴击");
  book.Add<IsHitOfMissile>("是否箭矢ID");
}

}  // namespace SkillFuncs
