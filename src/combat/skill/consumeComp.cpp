/*
 * Moves the resources of a fighter by name: each name has a row in one table that tells its
 * maximum, its rate, its interval and the attributes that scale it. OnUpdate gives back over time,
 * OnAttack and OnAttackByMissile give back for hits, and OnConsume and OnConsumeMissile take the
 * price. The two sides meet in m_DoneRecover: a gain from a hit sets it, and CheckConsume or
 * OnConsumeMissile clears it for the next attack. The buffs are told before a price is taken and
 * can waive it.
 */
#include "combat/skill/consumeComp.h"

#include <algorithm>
#include <cmath>

#include "base/battleClock.h"
#include "base/client.h"
#include "base/setting.h"
#include "base/since.h"
#include "combat/battle/stage/stage.h"
#include "combat/buff/buffDataMgr.h"
#include "combat/missile/missileRow.h"
#include "combat/skill/skillComp.h"
#include "record/messageMgr.h"
#include "screen/scene/services.h"

namespace {

// The attributes, and the constant, that belong to a resource.
struct ResourceTraits {
  Name name, most, rate, interval;
  Name BurnFix = {}, CoverFix = {};  // scale its costs and its gains
};

// The index of a row is also the index into m_LastUpdateTime, so the table and kResources must
// stay at the same length. "Sh" comes back at the rate of "St", and "Sp" shares its interval.
const std::array<ResourceTraits, 5>& AllResources() {
  static const std::array<ResourceTraits, 5> kAll{{
      {"St", "MaxSt", "StRe", "RE_TIME_ST", "StBurn"},
      {"Sh", "MaxSh", "StRe", "RE_TIME_SH"},
      {"Hp", "MaxHp", "HpTimeRe", "RE_TIME_HP"},
      {"Op", "MaxOp", "OpTimeRe", "RE_TIME_OP", "OpBurnReduce", "OpRe"},
      {"Sp", "MaxSp", "SpRe", "RE_TIME_ST"},
  }};
  return kAll;
}

// An unknown name gives traits with empty names. Gain stops on these, and Factor answers them with
// its default.
ResourceTraits ResourceCalled(Name name) {
  const auto found = std::ranges::find(AllResources(), name, &ResourceTraits::name);
  return found == AllResources().end() ? ResourceTraits() : *found;
}

// The player hears of its own hero only, and nothing over a result or a cut-scene.
void TellEnergyIsFull(const clsBaseFighter& fighter) {
  if (!fighter.IsHero() || !fighter.IsAlive()) return;
  if (stage::InstMgr().run.end.Verdict() || drama().IsPlaying()) return;
  Client::Current().Get<EnergyNotice>().Show();
}

}  // namespace

void EnergyNotice::Show() {
  constexpr int kEnergyIsFull = 909, kPause = 5;
  // Shown at second 100, the notice stays silent through 104 and can show again at 105. The first
  // call has no time to compare with and passes.
  if (m_LastTime && WallSince(*m_LastTime) < kPause) return;
  m_LastTime = host().time.Wall();
  MessageMgr().AddMessageById(kEnergyIsFull);
}

clsConsumeComp::clsConsumeComp(clsBaseFighter& owner) : Comp(owner) {
  // The array holds due times, not past ones. The first gain is due one second after construction,
  // whatever the interval.
  m_LastUpdateTime.fill(battleClock().Seconds() + 1);
}

void clsConsumeComp::OnUpdate() {
  if (!m_IsInited) return;
  const double now = battleClock().Seconds();
  for (std::size_t i = 0; i < kResources; ++i) {
    if (m_LastUpdateTime[i] > now) continue;
    const ResourceTraits& resource = AllResources()[i];
    // Set before the tests below, so a full resource waits out its interval too. It counts from
    // now and not from the old due time: after a long pause one step is given, not several.
    m_LastUpdateTime[i] = now + CONST()[resource.interval].Number(1);

    const double rate = Get(resource.rate), held = Get(resource.name), most = Get(resource.most);
    // Without this, time alone would lift the health of a dead fighter above zero.
    const bool wouldRevive = resource.name == "Hp"_n && !GetCtrlObj().IsAlive();
    if (rate <= 0 || held >= most || wouldRevive) continue;
    // Fractions are dropped at each step: 10 held and a rate of 2.5 give 12, then 14.
    const double reached = std::floor(std::min(held + rate, most));
    GetCtrlObj().SetByName(resource.name, reached);
    if (resource.name == "Op"_n && reached == most) TellEnergyIsFull(GetCtrlObj());
  }
}

const SkillActionInfo* clsConsumeComp::GetCurAction() const {
  const auto* const skills = GetCtrlObj().GetCompObj<clsSkillComp>();
  return skills ? skills->GetCurSkillInfo().get() : nullptr;
}

double clsConsumeComp::Factor(Name attribute, double otherwise) const {
  return attribute.Empty() ? otherwise : GetCtrlObj().GetByName(attribute).Number(otherwise);
}

bool clsConsumeComp::TellBuffs() const { return GetCtrlObj().GetBuffDataMgr().OnProcessConsume(); }

// ---- Gains

// Gives whether it is full now.
bool clsConsumeComp::Gain(const ResourceAmount& gain) {
  const ResourceTraits resource = ResourceCalled(gain.resource);
  // Skips a resource that has no row or for which this fighter has no maximum.
  if (resource.name.Empty() || !GetCtrlObj().GetByName(resource.most)) return false;
  // With 90 held, a gain of 5 and a factor of 1.1 the sum is 95.5, which is stored as 96 or as the
  // maximum if that is lower.
  const double sum = Get(resource.name) + gain.amount * Factor(resource.CoverFix, 1);
  GetCtrlObj().SetByName(resource.name, std::min(Get(resource.most), std::ceil(sum)));
  return sum >= Get(resource.most);
}

void clsConsumeComp::OnAttack(const HitInfo& hit, const SkillActionInfo* action) {
  constexpr int kToldFromLevel = 3;
  if (!m_IsInited || m_DoneRecover) return;
  // A hit by a missile is settled by its row and its OpResume alone and does not fall back on the
  // current action.
  if (hit.MissileId > 0) {
    const MissileRow* const missile = MissileRow::kTable.Find(hit.MissileId);
    if (missile) OnAttackByMissile(missile->RecoverPoint, hit.OpResume);
    return;
  }
  if (!action) action = GetCurAction();
  if (!action || !action->RecPoint) return;

  const ResourceAmount gain = *action->RecPoint;
  m_DoneRecover = true;
  const bool isFull = Gain(gain);
  if (isFull && gain.resource == "Op"_n && GetCtrlObj().GetLevel() >= kToldFromLevel) {
    TellEnergyIsFull(GetCtrlObj());
  }
}

void clsConsumeComp::OnAttackByMissile(Amounts RecoverPoint, Amounts OpResume) {
  // Returns before the mark is set, so a missile that gives nothing does not use up the one gain
  // of the attack.
  if (RecoverPoint.empty() && OpResume.empty()) return;
  m_DoneRecover = true;
  // The answer is dropped, since there is no price to waive here.
  TellBuffs();
  for (const ResourceAmount& gain : RecoverPoint) Gain(gain);
  for (const ResourceAmount& gain : OpResume) Gain(gain);
}

// ---- Costs

clsConsumeComp::Cost clsConsumeComp::CheckConsume(ActState state) {
  // Asking for the price already opens the next attack for gains, even if the answer is that it
  // cannot be paid.
  AllowRecovery();
  const auto* const skills = GetCtrlObj().GetCompObj<clsSkillComp>();
  const SkillActionInfo* const action = skills ? skills->HasSkillState(state) : nullptr;
  if (!action || !action->UsePoint) return {};
  ResourceAmount need = *action->UsePoint;
  // The amount handed back is the scaled one: 20 listed at a factor of 0.8 needs 16.
  need.amount *= Factor(ResourceCalled(need.resource).BurnFix, 1);
  return {Get(need.resource) >= need.amount, need};
}

void clsConsumeComp::OnConsume() {
  const SkillActionInfo* const action = GetCurAction();
  if (!m_IsInited || !action || !action->UsePoint) return;
  const auto [resource, amount] = *action->UsePoint;
  // Asked before the resource is read, so what a buff changes in this call counts in what is left.
  if (TellBuffs()) return;
  const double left = Get(resource) - amount * Factor(ResourceCalled(resource).BurnFix, 1);
  // The price is cut to what is there, not refused. A price of 50 with 30 left leaves 0, but 1 for
  // "Hp", so that paying cannot kill.
  GetCtrlObj().SetByName(resource, std::max(left, resource == "Hp"_n ? 1.0 : 0.0));
}

// Here the factor is what is taken off.
double clsConsumeComp::MissileCost(const ResourceAmount& listed) const {
  // A factor of 0.25 turns 10 into 7.5, rounded up to 8. Without such an attribute the full price
  // stands.
  return std::ceil(listed.amount * (1 - Factor(ResourceCalled(listed.resource).BurnFix, 0)));
}

bool clsConsumeComp::CheckConsumeMissile(Amounts UsePoint) const {
  if (!m_IsInited || GetCtrlObj().IsMercenary()) return true;
  return std::ranges::all_of(UsePoint, [&](const ResourceAmount& cost) {
    // A resource that the fighter does not have cannot stand in the way of the missile.
    return !GetCtrlObj().GetByName(cost.resource) || Get(cost.resource) >= MissileCost(cost);
  });
}

bool clsConsumeComp::OnConsumeMissile(Amounts UsePoint) {
  AllowRecovery();
  if (!m_IsInited || GetCtrlObj().IsMercenary()) return true;
  // All prices are checked before the first is taken, so a refusal leaves every resource as it
  // was.
  if (!CheckConsumeMissile(UsePoint)) return false;
  for (const ResourceAmount& cost : UsePoint) {
    // The buffs are asked for each price, so one can be waived while the next is taken.
    if (TellBuffs()) continue;
    GetCtrlObj().SetByName(cost.resource, Get(cost.resource) - MissileCost(cost));
  }
  return true;
}
