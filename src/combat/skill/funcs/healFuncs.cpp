// Heals that choose their own targets, and the lines of light that show them.

#include <algorithm>
#include <cmath>
#include <deque>

#include "base/rule/ruleBook.h"
#include "combat/fighter/fighter.h"
#include "combat/hit/damageRow.h"
#include "combat/skill/funcs/coolDownFuncs.h"
#include "combat/skill/funcs/damageFuncs.h"
#include "combat/skill/funcs/picking.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "combat/skill/skillInfo.h"
#include "combat/sync/syncCmdComp.h"
#include "core/math.h"

namespace {

constexpr int kHealLine = 1178, kHealPoint = 1190;

// Effects; 0 = none.
struct HealLook {
  int line = kHealLine, point = kHealPoint;

  void ShowPoint(const clsBaseFighter& caster, clsBaseFighter& on) const {
    if (point != 0) PlayForAll(caster, on, point, {.SocketName = "center"_n});
  }
  void Show(const clsBaseFighter& caster, clsBaseFighter* from, clsBaseFighter& to) const {
    if (from && line != 0) {
      PlayForAll(caster, *from, line, {.SocketName = "center"_n, .Target = &to});
    }
    ShowPoint(caster, to);
  }
};

HealLook LookOfPair(const Value& pair) {
  return pair.IsTable() ? HealLook{pair[1].Int(), pair[2].Int()} : HealLook();
}

bool IsHurt(const clsBaseFighter& fighter) { return fighter.GetHp() < fighter.GetMaxHp(); }

// The squared distance, but the one to be spared comes after all others.
double NearnessRank(const Vec3& from, const clsBaseFighter& other, const clsBaseFighter* spared) {
  return &other == spared ? HUGE_VAL : math::Dist2D(from, other.GetPosition());
}

}  // namespace

// Jumps from fighter to fighter, to the hurt ones first and to none twice, and runs a skill's hit
// phase on each. It ends two ticks after its last jump.
class HealChain {
 public:
  struct Setup {
    HealLook look;
    double JumpRange, OPCost;
    TargetType TargetCamp;
  };
  struct Jump {
    Id<SkillInfo> skill;
    int DamageId;
  };

  HealChain(const SkillContext& start, const Setup& setup)
      : m_Caster(start.Attacker),
        m_Skill(start.Skill),
        m_Setup(setup),
        m_Last(&start.Hitter),
        m_LastPlace(start.HitterPosition()) {
    m_HitInfo.MissileId = start.Hit.MissileId;
    m_HitInfo.ValueCache = Table();
  }

  void Extend(const Jump& jump, int count) {
    m_HitSkill.insert(m_HitSkill.end(), std::max(count, 0), jump);
  }

  // Whether it goes on.
  bool Tick() {
    clsBaseFighter* const next = m_HitSkill.empty() ? nullptr : FindNext();
    if (!next) return !std::exchange(m_IsWaiting, true);
    m_IsWaiting = false;
    if (m_HitRecord.empty()) Begin(*next);
    JumpTo(*next);
    return true;
  }

 private:
  clsBaseFighter* FindNext() {
    if (m_Last) m_LastPlace = m_Last->GetPosition();
    const bool isFromCaster = m_HitRecord.empty() && m_Last == &m_Caster;
    return SkillFuncs::LowestRanked(
        [&](const clsBaseFighter& other) -> std::optional<std::pair<bool, double>> {
          if (!CanReach(other)) return {};
          return std::pair(!IsHurt(other),
                           NearnessRank(m_LastPlace, other, isFromCaster ? &m_Caster : nullptr));
        });
  }

  bool CanReach(const clsBaseFighter& other) const {
    const double range = m_Setup.JumpRange;
    return math::Dist2D(m_LastPlace, other.GetPosition()) <= range * range &&
           m_Caster.IsAvailableTarget(m_Setup.TargetCamp, &other, true) &&
           std::ranges::count(m_HitRecord, other.GetObjUid()) == 0;
  }

  void Begin(clsBaseFighter& first) {
    SkillContext paying{m_Caster, m_Caster, m_Skill, m_HitInfo};
    if (IsHurt(first) && m_Setup.OPCost > 0) SkillFuncs::SpendEnergy(paying, m_Setup.OPCost);
    if (m_Last) m_Setup.look.ShowPoint(m_Caster, *m_Last);
  }

  void JumpTo(clsBaseFighter& next) {
    const Jump jump = m_HitSkill.front();
    m_HitSkill.pop_front();
    m_HitRecord.push_back(next.GetObjUid());
    m_Setup.look.Show(m_Caster, m_Last.Get(), next);
    m_Last = &next;
    m_LastPlace = next.GetPosition();
    if (!jump.skill.Find()) return;
    HitInfo hit = SkillFuncs::CreateHitInfo(m_Caster, next, jump.DamageId, m_HitInfo);
    jump.skill->Run(SkillPhase::Hit, m_Caster, next, hit);
  }

  clsBaseFighter& m_Caster;  // whose timer owns the chain
  const SkillInfo& m_Skill;
  const Setup m_Setup;
  Ref<clsBaseFighter> m_Last;
  Vec3 m_LastPlace;             // it goes on from there if that one has gone
  std::deque<Jump> m_HitSkill;  // still to come
  PoolVector<ObjUid> m_HitRecord;
  HitInfo m_HitInfo;  // that each jump begins with
  bool m_IsWaiting = false;
};

namespace SkillFuncs {
namespace {

// A chain that is under way only gets the further jumps.
void ChainHeal(SkillContext& context, const Value& ChainEffectId, Id<SkillInfo> skill, int DamageId,
               double JumpRange, double JumpInv, int JumpCount, double OPCost,
               TargetType TargetCamp) {
  std::weak_ptr<HealChain>& running = context.Attacker.effectMemory.m_ChainHealParam;
  if (const auto chain = running.lock()) return chain->Extend({skill, DamageId}, JumpCount);

  const auto chain = MakePooled<HealChain>(
      context, HealChain::Setup{LookOfPair(ChainEffectId), JumpRange, OPCost, TargetCamp});
  running = chain;
  chain->Extend({skill, DamageId}, JumpCount);
  context.Attacker.Repeat(JumpInv / 1000, [chain] { return chain->Tick(); });
  chain->Tick();
}

// HealEffect is a line and a point, only a point, or 0 for the usual two.
void HealPicked(SkillContext& context, clsBaseFighter& target, const Value& HealEffect, int HealId,
                const Value& HealPow, double BaseHeal, double HealHpPec) {
  const HealLook look =
      HealEffect.Int() != 0 ? HealLook{0, HealEffect.Int()} : LookOfPair(HealEffect);
  look.Show(context.Attacker, &context.Attacker, target);
  context.Hit.HitPoint = HitPointOn(target);
  Heal(context, target, HealId, PercentOf(HealPow), HealHpPec > 0 ? 0 : BaseHeal, HealHpPec);
}

void HealWeakest(SkillContext& context, TargetType CampType, const Value& HealEffect,
                 Id<DamageRow> HealId, const Value& HealPow, double BaseHeal, double HealHpPec) {
  clsBaseFighter* const target =
      LowestRanked([&](const clsBaseFighter& other) -> std::optional<double> {
        if (!context.Attacker.IsAvailableTarget(CampType, &other, true)) return {};
        return other.GetHp() / other.GetMaxHp();
      });
  if (target) HealPicked(context, *target, HealEffect, HealId.Int(), HealPow, BaseHeal, HealHpPec);
}

// Gives true, or nothing if nobody was healed.
Value HealNearest(SkillContext& context, bool IgnoreFullHp, TargetType CampType, double CheckRange,
                  const Value& HealEffect, Id<DamageRow> HealId, const Value& HealPow,
                  double BaseHeal, double HealHpPec) {
  const clsBaseFighter& caster = context.Attacker;
  const double reach = CheckRange == 0 ? HUGE_VAL : CheckRange * CheckRange;
  clsBaseFighter* const target =
      LowestRanked([&](const clsBaseFighter& other) -> std::optional<double> {
        if (!caster.IsAvailableTarget(CampType, &other, true)) return {};
        if (IgnoreFullHp && !IsHurt(other)) return {};
        if (math::Dist2D(caster.GetPosition(), other.GetPosition()) > reach) return {};
        return NearnessRank(caster.GetPosition(), other, &caster);
      });
  if (!target) return {};
  HealPicked(context, *target, HealEffect, HealId.Int(), HealPow, BaseHeal, HealHpPec);
  return true;
}

// From the caster through all its targets, once in a cast.
void ShowLink(SkillContext& context) {
  constexpr int kKnot = 1177;
  const Name centre = "fixcenter"_n;
  clsBaseFighter* from = &context.Attacker;
  if (context.Hit.TargetList.empty() || std::exchange(from->casting.m_HasPlayLined, true)) return;
  Name socket = "zhiliaolian"_n;
  for (const TargetEntry& entry : context.Hit.TargetList) {
    if (!entry.Target) continue;
    from->PlayEffect(kHealLine,
                     {.SocketName = socket, .Target = entry.Target, .TargetSocketName = centre});
    from->PlayEffect(kKnot, {.SocketName = socket});
    from = entry.Target.Get();
    socket = centre;
  }
  from->PlayEffect(kKnot, {.SocketName = centre});
}

}  // namespace

void AddHealFuncs(RuleBook<SkillContext>& book) {
  book.Add<ChainHeal>("治疗链", {1, 1000, 330, 1, 0, static_cast<int>(TargetType::Friend)});
  book.Add<HealWeakest>("治疗血最低的目标", {0, 1, 0, 0, 0});
  book.Add<HealNearest>("治疗最近的目标", {0, 0, 1, 0, 0, 0});
  book.Add<ShowLink>("链接特效");
}

}  // namespace SkillFuncs
