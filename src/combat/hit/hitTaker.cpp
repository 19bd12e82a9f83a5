#include "combat/hit/hitTaker.h"

#include "base/combatConst.h"
#include "base/row/rowReader.h"
#include "base/setting.h"
#include "combat/battle/combatScene.h"
#include "combat/fighter/fighter.h"
#include "combat/hit/hitInfoComp.h"
#include "combat/hit/knock.h"
#include "combat/skill/funcs/reactionFuncs.h"
#include "combat/skill/skillInfo.h"
#include "combat/sync/syncCmdComp.h"
#include "world/action/actionComp.h"
#include "world/component/physicalComp.h"
#include "world/object/ground.h"

namespace {

std::vector<double> GuardBreakList(Name key, double byDefault) {
  const Value list = CONST()[key];
  return list ? ReadAs<std::vector<double>>(list, key.Str()) : std::vector{byDefault};
}

}  // namespace

void HitTaker::OnUpdate() {
  constexpr int kTintFrames = 5;
  if (m_HitTime > 0) --m_HitTime;
  if (m_OnHurtEffFrame && m_Owner.GetObjFrame() - *m_OnHurtEffFrame >= kTintFrames) EndHurtTint();
}

void HitTaker::SetHitStop(double ms) {
  if (ms > 0) m_Owner.reactions.m_HitStop = m_Owner.GetSceneFrame() + knock::Frames(ms);
}

void HitTaker::SetStiff(double ms) {
  if (ms > 0) m_Owner.reactions.m_Stiff = m_Owner.GetSceneFrame() + knock::Frames(ms);
}

bool HitTaker::Parries(const HitInfo& hit) const {
  return !hit.IsMiss && !hit.IsIgnoreParry && m_Owner.IsInParryState();
}

void HitTaker::Rebound(const HitInfo& hit) {
  if (hit.Attacker) m_Owner.turning.FaceTo(*hit.Attacker, true);
  m_Owner.CallState(ActState::ParryRebound);
}

void HitTaker::Hitted(const clsBaseFighter& Attacker, const HitInfo& hit) {
  if (auto* const sync = m_Owner.GetCompObj<clsSyncCmdComp>()) sync->TellHit(Attacker, hit);
}
void HitTaker::SyncOnHit(HitInfo& hit) {
  m_Owner.health.ObjSubHp(hit);
  if (!Parries(hit)) {
    OnHitProcPhysical(hit);
  } else if (m_Owner.IsHero()) {
    Rebound(hit);
  }
  OnHitEffect(hit);
  OnHitAudio(hit);
}

void HitTaker::ThirdOnHitProcPhysical(Name StateName, double HitStop) {
  if (FindState(StateName) == ActState::HitFly)
    m_Owner.GetCompObj<clsPhysicalComp>()->CancelHover();
  SetHitStop(HitStop);
}

void HitTaker::OnHitProcPhysical(HitInfo& hit) {
  clsBaseFighter* const attacker = hit.Attacker.Get();
  const bool isFirm =
      m_Owner.immunity.GetMinNoHitAct() ? !hit.IsIgnoreParry : m_Owner.GetNoHitAct();
  if (isFirm || hit.IsMiss || hit.IsFly || (attacker && attacker->IsMercenary())) return;
  if (m_Owner.IsDead() || m_Owner.GetState() == ActState::Caught) return;

  const bool isThrown = attacker && attacker->IsMonster() && (m_Owner.IsInAir() || hit.SpeedY != 0);
  if (isThrown || m_Owner.GetState() == ActState::FlyUp) {
    if (!attacker) return;
    SkillContext blow{*attacker, m_Owner, SkillInfo::None(), hit};
    SkillFuncs::Launch(blow, {hit.SpeedY, hit.SpeedZ, hit.AirSpeedY, hit.AirSpeedZ});
    return;
  }

  if (hit.HitType == HIT_TYPE::Straight && !m_Owner.GetDefaultNoHitAct()) FitStagger(hit);
  if (hit.NoHitAct == knock::kReacts) React(hit);
  if (hit.NoHitAct == knock::kOnlyShakes) m_Owner.DoShakeBody();
  SetHitStop(hit.SufferHitStop);
}

bool HitTaker::Withstands(HitInfo& hit) {
  if (!m_Owner.immunity.GetMinNoHitAct()) return false;
  if (hit.IsIgnoreParry && !hit.IsMiss && !m_Owner.GetNoHurt()) React(hit);
  return true;
}

void HitTaker::FitStagger(HitInfo& hit) {
  const auto timeOf = [this](ActState state) {
    const ActionRow* const row = m_Owner.GetActionComp().GetCurActionCfg(state);
    return row && !row->Actions.empty() ? GetClipTime(row->Actions.front()) : 0;
  };
  const double hurt = timeOf(ActState::Hit);
  if (!hit.Stiff || hurt <= 0) return;
  const knock::Fit fit =
      knock::FitStiff(hurt, timeOf(ActState::HitReturn), *hit.Stiff, hit.SufferHitStop);
  SetStiff(fit.stiff);
  hit.HitAniSpeed = fit.speed;
}

void HitTaker::React(HitInfo& hit) {
  const clsBaseFighter* const attacker = hit.Attacker.Get();
  if (attacker && (!attacker->IsMonster() || hit.SpeedZ != 0)) {
    const double direction = knock::Direction(hit, attacker->GetPosition(),
                                              attacker->GetRotationY(), m_Owner.GetPosition());
    m_Owner.SetSpeed({StepTowards(direction) * hit.SpeedZ});
  }

  std::optional<ActState> state;
  if (!m_Owner.GetNotHitBack()) state = ActState::Hit;
  if (m_Owner.immunity.GetMinNoHitAct()) {
    const bool isDown =
        m_Owner.GetState() == ActState::Faint || m_Owner.GetState() == ActState::PartBreak;
    if (!isDown && m_Owner.GetDefaultNoHitAct()) state = ActState::GuardBreak;
    BreakGuard(hit);
  }
  if (!state) return;

  m_Owner.reactions.m_CurHitInfo = {
      .AtkDir = hit.AtkDir.value_or(knock::kMiddle),
      .HitAniSpeed = hit.HitAniSpeed,
      .attackerYaw = attacker ? std::optional(attacker->GetRotationY()) : std::nullopt,
      .AtkBoxPos = attacker ? knock::Centre(hit, attacker->GetPosition(), m_Owner.GetPosition())
                            : std::nullopt};
  m_Owner.CallState(*state, true);
  m_Owner.reactions.m_CurHitInfo.reset();
}

void HitTaker::BreakGuard(HitInfo& hit) {
  if (ShowBreak(hit)) BoundHero()->ChangeCameraDistance(CONST()["BROKEN_DEF_DIST"_n].Number(0.5));
}

bool HitTaker::ShowBreak(HitInfo& hit) {
  hit.BrokenEff = CONST()["BROKEN_DEF_EFFECT"_n].Int();
  clsCombatScene* const battle = BattleOf(m_Owner);
  const bool concernsHero = m_Owner.IsHero() || (hit.Attacker && hit.Attacker->IsHero());
  if (!battle || !concernsHero) return false;
  if (!std::exchange(hit.IsBDefend, true)) {
    m_Owner.GetCompObj<clsHitInfoComp>()->ShowDamage(0, hit, true);
  }
  battle->loop.ChangeUpdateRate(GuardBreakList("BROKEN_DEF_RATE"_n, 0.5),
                                GuardBreakList("BROKEN_DEF_FRAME"_n, 15));
  return true;
}
