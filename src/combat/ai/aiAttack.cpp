#include "combat/ai/aiAttack.h"

#include "base/battleClock.h"
#include "base/client.h"
#include "base/global.h"
#include "combat/ai/aiPlaces.h"
#include "combat/ai/monsterAi.h"
#include "combat/ai/pursuit.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/buff/buffDataMgr.h"
#include "combat/fighter/monster.h"
#include "combat/skill/combatMgr.h"
#include "combat/sync/syncCmdComp.h"
#include "core/math.h"
#include "world/action/actionComp.h"
#include "world/action/motionTuning.h"
#include "world/object/ground.h"

namespace {

bool IsInSkillState(const clsMonster& fighter) {
  return fighter.GetState() == ActState::Attack || fighter.GetState() == ActState::Skill;
}

}  // namespace

bool AiAttack::IsInPostTime() const { return battleClock().NowMs() < m_PostTime; }

std::optional<double> AiAttack::GetReach() const {
  if (!m_Skill || !m_Skill->row.NeedDistance) return {};
  return m_Skill->row.NeedDistance->max;
}

void AiAttack::GotoAttack(clsMonsterSkill& skill, bool isJoint) {
  m_Skill = &skill;
  m_IsJoint = isJoint;
  m_IsOnFoot = !global().IsLocalMode;  // no message tells others of a leap
  const Burrow& burrow = m_Context.self.burrow;
  if (!skill.row.PreAction.Empty() && !burrow.IsDunLandState() && !burrow.IsDunLanding()) {
    return PlayPreAction();
  }
  Approach();
}

void AiAttack::UseAtOnce(clsMonsterSkill& skill, Closure<void()> ended) {
  m_Skill = &skill;
  m_Ended = std::move(ended);
  Start();
}

// A walk or a turn that another order has replaced never calls back, and a held mind does not
// listen: the attack is taken up again.
void AiAttack::GoOn() {
  constexpr int kLongestPhase = 15000;
  clsMonster& self = m_Context.self;
  const bool isOverdue = battleClock().NowMs() - m_PhaseStart > kLongestPhase;
  switch (m_Phase) {
    case Phase::Idle: return;
    case Phase::Approach:
    case Phase::WaitCondition: return Approach();
    case Phase::PreAction:
      if (!self.burrow.IsDunLanding()) return Approach();
      break;
    case Phase::Leap: return Turn();  // something has cut it short
    case Phase::StepBack:
    case Phase::Turn:
      if (!self.IsWalking() && !self.turning.IsRotating()) return Approach();
      break;
    case Phase::Using: return m_Context.ai.InterruptCurSkill();
  }
  if (isOverdue) m_Context.ai.InterruptCurSkill();
}

void AiAttack::Clear() {
  const AiSkillRow* const begun = m_IsPlaying || m_HasRunStartCallback ? GetRow() : nullptr;
  if (m_Phase == Phase::StepBack || m_Phase == Phase::Turn) m_Context.self.turning.Cancel();
  m_Context.self.motion.m_NotChangeFaceInMove = false;
  Reset();
  if (begun && begun->EndsAlways) begun->EndCallback(m_Context);
}

void AiAttack::Reset() {
  Enter(Phase::Idle);
  m_Skill = nullptr;
  m_Tracked = nullptr;
  m_IsJoint = m_IsPlaying = false;
  m_Context.self.following.CancelFollow();
  if (const auto ended = std::exchange(m_Ended, nullptr)) ended();
}

void AiAttack::Enter(Phase phase) {
  if (m_Phase == Phase::Leap) m_Context.self.StopWarningEffect();
  m_Phase = phase;
  m_PhaseStart = battleClock().NowMs();
  ++m_Turn;
}

// The step is taken only if the present phase still lasts by then, and a held mind takes none.
Closure<void()> AiAttack::Then(void (AiAttack::*step)()) {
  return [this, step, turn = m_Turn] {
    if (turn == m_Turn && !m_Context.ai.IsHeld()) (this->*step)();
  };
}

clsBaseFighter* AiAttack::GetTarget() const { return m_Context.ai.targets.GetFirst(GetRow()); }

// ---- The way to the target

void AiAttack::PlayPreAction() {
  clsMonster& self = m_Context.self;
  Enter(Phase::PreAction);
  self.following.CancelFollow();
  self.CancelMoveTo();
  self.burrow.StartDunLand(m_Skill->row.PreAction, m_Skill->row.VerticalOffset,
                           [next = Then(&AiAttack::Approach)](bool) { next(); });
}

void AiAttack::Approach() {
  Enter(Phase::Approach);
  if (!NeedsTarget()) return Turn();
  clsBaseFighter* const target = GetTarget();
  if (!target) return;
  RefreshFollow(*target);
  if (!m_Context.self.following.IsNearFollower() || m_Phase != Phase::Approach) return;
  if (!Leaps(*target)) MakeRoom(*target);
}

// Where there is no room for a leap, it walks on until it is near enough.
bool AiAttack::Leaps(const clsBaseFighter& target) {
  clsMonster& self = m_Context.self;
  const AiSkillRow& row = m_Skill->row;
  if (m_IsOnFoot || row.JumpRange.max <= 0) return false;
  const Vec3 here = self.GetPosition();
  const double distance = GroundDistance(here, target.GetPosition());
  const bool isTooFar = distance > row.NeedDistance->max + target.GetRadius();
  if (!isTooFar && distance >= row.NeedDistance->min) return false;
  const double edge = isTooFar ? target.GetRadius() / distance : 0;
  const std::optional<Vec3> place =
      GetSuitableJumpPoint(here, math::Lerp(target.GetPosition(), here, edge), row);
  if (!place) return m_IsOnFoot = isTooFar;

  Enter(Phase::Leap);
  self.following.CancelFollow();
  FaceAtOnce(self, target);
  m_LeapGoal = *place;
  m_LeapGoal.y = host().world.LandHeight(place->x, place->z).value_or(place->y);
  self.PlayWarningEffect(m_LeapGoal);
  self.CallState(isTooFar ? ActState::LeapForthReady : ActState::LeapBackReady, true);
  return true;
}

// Along the ground as fast as it takes to be there when gravity has brought it down.
Vec3 AiAttack::GetJumpSpeed() const {
  const MotionTuning& tuning = *MotionTuning::kTable;
  const double frames = 2 * tuning.leapSpeed / tuning.PHYSICAL_G + 1;
  const Vec3 way = m_LeapGoal - m_Context.self.GetPosition();
  return {way.x / frames, tuning.leapSpeed, way.z / frames};
}

void AiAttack::OnLeapEnd() {
  if (m_Phase == Phase::Leap && !m_Context.ai.IsHeld()) Turn();
}

void AiAttack::RefreshFollow(clsBaseFighter& target) {
  constexpr double kSecondsToPace = 3;
  clsMonster& self = m_Context.self;
  const AiSkillRow& row = m_Skill->row;
  const double leap = m_IsOnFoot ? 0 : row.JumpRange.max;
  Following::Order order{.Distance = row.NeedDistance->max + leap + target.GetRadius()};
  if (self.following.GetFollower() == &target &&
      self.following.GetFollowDistance() == order.Distance) {
    return;
  }
  if (!self.IsBoss()) order.CheckCallback = ChangingPace(self, kSecondsToPace);
  self.following.Follow(target, std::move(order));
}

void AiAttack::MakeRoom(clsBaseFighter& target) {
  StepBack& stepBack = m_Context.ai.stepBack;
  const double reach = *GetReach();
  if (!stepBack.CanReach(reach)) return m_Context.ai.InterruptCurSkill();

  if (m_Skill->row.RotateAvailable) m_Tracked = &target;
  Enter(Phase::StepBack);
  if (!stepBack.MoveBack(target, reach, false, Then(&AiAttack::Turn))) Turn();
}

void AiAttack::Turn() {
  clsMonster& self = m_Context.self;
  Enter(Phase::Turn);
  self.burrow.StopDunLand();
  self.motion.InFightFollowState = false;
  const bool turns = NeedsTarget() && m_Skill->row.NeedFaceTo;
  if (const clsBaseFighter* const target = turns ? GetTarget() : nullptr) {
    self.turning.FaceTo(*target, false, Then(&AiAttack::Start));
  } else {
    Start();
  }
}

// ---- The skill

void AiAttack::Start() {
  if (m_Context.self.IsDead()) return;
  const AiSkillRow& row = m_Skill->row;
  if (row.StartCallback) {
    Enter(Phase::WaitCondition);
    if (!std::exchange(m_HasRunStartCallback, true)) row.StartCallback(m_Context);
    if (m_Phase != Phase::WaitCondition) return;
    if (row.Condition && !row.Condition.Holds(m_Context)) return;
  }
  m_HasRunStartCallback = false;
  UseSkill();
}

void AiAttack::UseSkill() {
  clsMonster& self = m_Context.self;
  Enter(Phase::Using);
  self.casting.m_HasPlayLined = false;
  m_Skill->SkillIdx = 0;
  m_Skill->StartCooling();
  clsCombatScene* const battle = BattleOf(self);
  if (battle && m_Skill->row.CommonSkill) battle->hud().arena.OnCommonSkill(self.GetObjUid());

  const int turn = m_Turn;
  if (self.GetActionComp().GetCurActionCfg(ActState::Attack)) Cast(m_Skill->GetRealSkill());
  if (turn != m_Turn) return;
  m_IsPlaying = true;
  if (!IsInSkillState(self)) Clear();  // the state was refused
}

void AiAttack::Cast(const SkillInfo* real) {
  clsMonster& self = m_Context.self;
  const AiSkillRow& row = m_Skill->row;
  if (real && !real->ComboSkillInfo && !m_IsJoint) {
    return CombatMgr::AiCastSkill(self, *real, row.id, m_Skill->CD);
  }

  self.casting.m_CurSkillInfo = real ? real : SkillInfo::kTable.Find(SkillInfo::kMonsterHit);
  self.casting.m_CurSkillValueCache = Table();
  const PoolVector<Name> actions = m_Skill->GetActionQue(self, m_IsJoint);
  for (const Name action : actions) self.ProvideAttack(action, GetReach().value_or(0));
  const auto loops = real ? std::span<const int>() : std::span<const int>(row.ActionQueLoopTimes);
  self.GetActionComp().CallStateWithAction(ActState::Attack, m_IsJoint, actions, loops);
  clsSyncCmdComp* const sync = self.GetState() == ActState::Attack ? OutSyncOf(self) : nullptr;
  if (sync) sync->TellAttack(actions, loops, GetReach().value_or(0));
}

void AiAttack::OnUpdate() {
  if (m_IsPlaying && m_Tracked) FaceAtOnce(m_Context.self, *m_Tracked);
}

void AiAttack::OnAttackStep() {
  if (!m_Skill) return;
  ++m_Skill->SkillIdx;
  m_Context.self.GetBuffDataMgr().OnProcessSkill(m_Skill->GetId(), m_Skill->SkillIdx);
}

void AiAttack::AfterAttack() {
  if (!m_IsPlaying) return;
  const clsMonster& self = m_Context.self;
  IsInSkillState(self) && self.IsActionComplete() ? Finish() : m_Context.ai.InterruptCurSkill();
}

void AiAttack::Finish() {
  const AiSkillRow& row = m_Skill->row;
  Reset();
  m_PostTime = battleClock().NowMs() + row.PostTime + row.PostTimeOffset.Draw();
  row.EndCallback(m_Context);
}
