// Effect functions that reach many fighters without an attack volume, and the stun.

#include <algorithm>
#include <utility>

#include "base/rule/ruleBook.h"
#include "combat/fighter/fighter.h"
#include "combat/hit/damageRow.h"
#include "combat/hit/dealing.h"
#include "combat/skill/funcs/buffFuncs.h"
#include "combat/skill/funcs/damageFuncs.h"
#include "combat/skill/funcs/picking.h"
#include "combat/skill/funcs/reactionFuncs.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "combat/skill/skillInfo.h"
#include "combat/sync/syncCmdComp.h"
#include "screen/render/effectRow.h"

namespace SkillFuncs {
namespace {

void ShowOnCaster(SkillContext& context, const Id<EffectRow>& effect, Name SocketName) {
  clsBaseFighter& caster = context.Attacker;
  // Without an effect id nothing is played.
  if (effect) PlayForAll(caster, caster, effect.Int(), {.SocketName = SocketOrWorld(SocketName)});
}

// What 目标总数 tells, for the time of some further hits.
class TargetCount {
 public:
  // Puts the new count in place and keeps the old one in a single step, so counts can nest: an
  // inner one gives back the outer one's number.
  TargetCount(Strikes& strikes, int count)
      : m_Strikes(strikes), m_Before(std::exchange(strikes.m_TargetListNum, count)) {}
  // Runs on every way out of the scope, so the count does not leak into later hits of the same
  // fighter.
  ~TargetCount() { m_Strikes.m_TargetListNum = m_Before; }

 private:
  // Only a reference, so the Strikes must outlive this object.
  Strikes& m_Strikes;
  const int m_Before;
};

// A fixed loss and a stagger for every enemy there.
void StrikeAround(SkillContext& context, double Radius, double Damage, Id<EffectRow> EffectId,
                  Name SocketName) {
  constexpr double kSlide = 15, kAirUp = 16, kAirAway = 8;
  clsBaseFighter& caster = context.Attacker;
  // Played before the search, so it shows even when no enemy is in reach.
  ShowOnCaster(context, EffectId, SocketName);
  roster().ForNear(caster.GetPosition(), Radius, [&](clsBaseFighter& target) {
    if (!caster.IsEnemyOf(target, true)) return;
    HitInfo hit = CreateHitInfo(caster, target, -1);
    // The blow belongs to no skill, so it carries the empty SkillInfo. TakeHp and Stagger work on
    // `hit` through it, and the test below reads the damage from there.
    SkillContext blow{caster, target, SkillInfo::None(), hit};
    TakeHp(blow, Damage);
    Stagger(blow, kSlide, kAirUp, kAirAway);
    // A blow that took nothing sets off no reaction to a hit. The stagger has been asked for by
    // then and does not depend on this.
    if (hit.Damage <= 0) return;
    target.hits.OnHitProcPhysical(hit);
    target.hits.OnHitEffect(hit);
  });
}

// The hit phase of another skill. CampType is as for CheckCamp. With IsAttacker the hitter deals
// the hits.
void HitAround(SkillContext& context, Id<SkillInfo> skill, double Radius, int CampType,
               int DamageId, Id<EffectRow> EffectId, Name SocketName, bool IsNotSelf,
               bool IsAttacker) {
  const clsBaseFighter& centre = context.Attacker;
  ShowOnCaster(context, EffectId, SocketName);
  // The effect has been played by now, so an id without a row still shows it but hits nobody.
  if (!skill.Find()) return;
  // The targets are gathered before the first hit because each hit is to see the full count: with
  // three in reach, the first one already reads 3.
  PoolVector<clsBaseFighter*> targets;
  roster().ForNear(centre.GetPosition(), Radius, [&](clsBaseFighter& other) {
    // IsNotSelf leaves out the fighter at the centre, which stays context.Attacker even if
    // IsAttacker makes the hitter deal the hits.
    if (other.GetHp() <= 0 || (IsNotSelf && &other == &centre)) return;
    if (CheckCamp(CampType, centre, other)) targets.push_back(&other);
  });

  // The count is set on the one who deals, since the skill runs with that fighter as its attacker.
  clsBaseFighter& dealer = IsAttacker ? context.Hitter : context.Attacker;
  const TargetCount counted(dealer.strikes, static_cast<int>(targets.size()));
  for (clsBaseFighter* const target : targets) {
    HitInfo hit = CreateHitInfo(dealer, *target, DamageId);
    // Each hit starts with the cached values of the hit that set this off.
    hit.ValueCache = context.Hit.ValueCache;
    skill->Run(SkillPhase::Hit, dealer, *target, hit);
    if (hit.Damage > 0) target->hits.OnHitEffect(hit);
  }
}

void HitByIds(SkillContext& context, const OneOrList<int>& TargetIdList, const Value& HitSkillId,
              TargetType TargetCamp) {
  clsBaseFighter& caster = context.Attacker;
  // Without an id it is the hit phase of the running skill that is run on the targets.
  const Value id = HitSkillId.IsNothing() ? Value(context.Skill.SkillId) : HitSkillId;
  const SkillInfo* const skill = SkillInfo::kTable.Find(id);
  // An id without a row is logged and ends the call before any target is looked for.
  if (!skill) return host().app.Log("[命中指定目标]指定的技能" + id.ToText() + "不存在");

  const auto isWanted = [&](const clsBaseFighter& other) {
    // A target must pass both tests: its id is in the list and its camp fits. Distance plays no
    // part, and unlike HitAround this leaves the count of targets alone.
    return std::ranges::count(TargetIdList, other.GetId()) > 0 &&
           caster.IsAvailableTarget(TargetCamp, &other);
  };
  for (clsBaseFighter* const target : FightersThat(isWanted)) {
    HitInfo hit = CreateHitInfo(caster, *target, 1);
    hit.HitReason = "命中指定目标"_n;
    hit.ValueCache = context.Hit.ValueCache;
    skill->Run(SkillPhase::Hit, caster, *target, hit);
  }
}

void HealCamp(SkillContext& context, TargetType TargetCamp, Id<DamageRow> HealId,
              const Value& HealPow, double BaseHeal, double TargetHpPec, Id<EffectRow> EffectId,
              Name SocketName) {
  clsBaseFighter& caster = context.Attacker;
  // Goes through the whole roster, so the heal has no range.
  roster().ForEach([&](clsBaseFighter& target) {
    if (!caster.IsAvailableTarget(TargetCamp, &target, true)) return;
    // Each target gets a hit of its own, so the result of one heal does not run into the next.
    HitInfo hit = CreateHitInfo(caster, target, HealId.Int());
    SkillContext healing{caster, target, context.Skill, hit};
    Heal(healing, target, HealId.Int(), PercentOf(HealPow), BaseHeal, TargetHpPec);
    // Here the effect needs the name of a socket as well as an id.
    if (!SocketName.Empty()) ShowOnCaster(context, EffectId, SocketName);
  });
}

// An entry is the id of a buff, or { id, arguments, delay }.
void DealOutBuffs(SkillContext& context, TargetType TargetCamp,
                  const std::vector<Value>& BuffList) {
  const PoolVector<clsBaseFighter*> targets = Drawn(FightersThat([&](const clsBaseFighter& other) {
    return context.Attacker.IsAvailableTarget(TargetCamp, &other);
  }));
  // The number of targets is the limit for the buffs, because the loop takes target i for buff i.
  // With 3 buffs and 5 targets, two targets go without; with 5 buffs and 3 targets, two buffs are
  // not dealt.
  const PoolVector<Value> buffs = Drawn(Copied(BuffList), static_cast<int>(targets.size()));
  for (std::size_t i = 0; i < buffs.size(); ++i) {
    // A bare id is wrapped into a list of one, so the reads below work for both forms. Its
    // arguments and delay are then missing, and a missing delay is passed on as none.
    const Value entry = buffs[i].IsTable() ? buffs[i] : Value(Table::List({buffs[i]}));
    AddBuff(context, *targets[i], entry[1].Int(), entry[2],
            entry[3] ? std::optional(entry[3].Number()) : std::nullopt);
  }
}

// HitLevel 1 gets through super armour, 2 through invulnerability too.
void Stun(SkillContext& context, double LifeTime, int HitLevel) {
  constexpr int kStunned = 10033;
  clsBaseFighter& target = context.Hitter;
  // Invulnerability is asked first, as it outranks super armour when a fighter has both. A
  // HitLevel of 1 against a resistance of 2 does nothing.
  const int resistance = target.GetNoHurt() ? 2 : target.GetNoHitAct() ? 1 : 0;
  // All of this is checked before the buff is added, so a target that resists does not carry the
  // buff without the state.
  if (target.IsDead() || !target.IsCanAddState(ActState::Stun) || HitLevel < resistance) return;
  // Life and Interval are both the whole time of the stun.
  AddBuff(context, target, kStunned, Table{{"Life"_n, LifeTime}, {"Interval"_n, LifeTime}});
  // Only the buff ends the state. Online it brings the state along, once the server has granted it.
  if (!target.HasBuff(kStunned)) return;
  target.CallState(ActState::Stun, true);
  target.InterruptCurSkill();
}

int CountAround(SkillContext& context, int PointType, double Range, TargetType CampType) {
  constexpr int kAroundHitter = 2;
  // Any PointType other than 2 counts around the attacker.
  const bool isAtHitter = PointType == kAroundHitter;
  // The centre also decides whose friends and enemies are meant: around the hitter, CampType is
  // seen from the hitter's side.
  const clsBaseFighter& centre = isAtHitter ? context.Hitter : context.Attacker;
  const Vec3 place = isAtHitter ? context.HitterPosition() : centre.GetPosition();
  int count = 0;
  roster().ForNear(place, Range, [&](const clsBaseFighter& other) {
    count += centre.IsAvailableTarget(CampType, &other, true);
  });
  return count;
}

int CountOfId(SkillContext& context, int TargetId, int TargetCamp) {
  constexpr int kAnyCamp = -1;
  int count = 0;
  roster().ForEach([&](const clsBaseFighter& other) {
    if (other.IsDead() || other.GetId() != TargetId) return;
    // The test for any camp comes first, so -1 is not turned into a TargetType.
    count += TargetCamp == kAnyCamp ||
             context.Attacker.IsAvailableTarget(static_cast<TargetType>(TargetCamp), &other);
  });
  return count;
}

}  // namespace

void AddAreaFuncs(RuleBook<SkillContext>& book) {
  // The values in braces stand for the last parameters of the function, in order. Here they are
  // EffectId and SocketName, so Radius and Damage must be given. A new parameter at the end needs
  // a value here too, or the others shift.
  book.Add<StrikeAround>("范围受击", {0, ""});
  book.Add<HitAround>("范围伤害", {0, 0, "", false, false});
  book.Add<HitByIds>("命中指定目标", {Value(), static_cast<int>(TargetType::Other)});
  book.Add<HealCamp>("群体加生命", {0, 0, 0, 0, 0, ""});
  book.Add<DealOutBuffs>("多目标添加随机buff");
  // Without a HitLevel it is 0, which super armour already stops.
  book.Add<Stun>("眩晕", {0});
  book.Add<CountAround>("范围内目标个数");
  // Left out, the camp is -1, and every living fighter with the id counts.
  book.Add<CountOfId>("统计怪物数量", {-1});
}

}  // namespace SkillFuncs
