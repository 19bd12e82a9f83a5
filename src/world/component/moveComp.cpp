/*
 * Moves an object over the ground by one Segment at a time, a straight piece whose lead says what
 * asked for it: a path, the joystick or another client. StartToMove sets up the segment, the
 * facing and the state, and for moves that begin here a heading in m_Unsent. OnUpdate then takes
 * one step through OnUpdateMovePos and lets SendHeading tell the server. A walk strings segments
 * together node by node: CheckWalk goes on to the next node, searches again or finishes, and
 * EndWalk takes the walk down and runs one callback of its order.
 */
#include "world/component/moveComp.h"

#include <algorithm>
#include <cmath>

#include "base/battleClock.h"
#include "base/const.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "core/math.h"
#include "link/wire.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/sceneKinds.h"
#include "world/action/actionComp.h"
#include "world/object/clsSceneObj.h"
#include "world/object/ground.h"

namespace {

constexpr int SYNC_POS_INTERVAL = 9;  // steps from one report of the position to the next
constexpr int SYNC_INTERVAL = 60;     // steps after which a held joystick is told anew
constexpr int SYNC_STOPVAL = 5;       // steps after it is let go
constexpr double DELTA_DIR_MAX = 0.05;
constexpr int DELTA_SEND_PTO_CITY = 30;  // frames from one heading to the next
constexpr int AGAINST_BLOCK_TIMES = 10;
constexpr int MAX_REFIND = 10;
constexpr double kNearTheEnd = 0.1;

bool IsInMainCity(const clsSceneObj& object) {
  return object.GetCurScene() && object.GetCurScene()->GetKind().isMainCity;
}

}  // namespace

void clsMoveComp::OnDestroy() {
  // Clearing the order first lets CancelMoveTo end the walk without running a callback for an
  // object that is going away.
  m_Order = {};
  CancelMoveTo();
  Comp::OnDestroy();
}

bool clsMoveComp::IsCanMove() const {
  if (!m_CtrlObj.limit.IsAllow("移动"_n)) return false;
  const StateSet* const allowed = StateLimitTable::kTable->StateLimit.Find(m_CtrlObj.GetState());
  if (!allowed) return true;
  return allowed->Has(ActState::Move) &&
         (m_CtrlObj.GetState() != ActState::Skill || m_CtrlObj.GetActionComp().IsCanMove() ||
          m_CtrlObj.progress.InMoveBackwave());
}

double clsMoveComp::GetCurSpeed() const {
  if (!IsInMainCity(m_CtrlObj)) return m_CtrlObj.GetMoveSpeed(m_CtrlObj.motion.m_IsRun);
  const Value& tuning = CONST()["Const"_n];
  // m_MoveTime goes back to 0 in Stop, so the faster city pace has to be earned again after each
  // stop.
  const bool isSpedUp = m_MoveTime >= tuning["主场景加速时间"_n].Number();
  return CONST()["CITY_SPEED"_n].Number() * (isSpedUp ? tuning["主场景加速倍率"_n].Number(1) : 1);
}

// ---- The frame

void clsMoveComp::OnUpdate() {
  const std::optional<double> stick = m_CtrlObj.GetMoveCmd();
  // An unsent heading keeps this going after the segment has ended, since in the main city
  // SendHeading may have to wait.
  if ((!m_Segment && !stick && !m_Unsent) || !m_CtrlObj.GetCurScene()) return;
  if (!IsCanMove()) {
    TellEnd();
    return IsWalking() ? CancelMoveTo() : Stop();
  }

  const bool isSteered = stick && m_CtrlObj.IsHero();
  if (isSteered) FollowJoystick(*stick);
  if (m_Segment) OnUpdateMovePos();
  if (m_Segment && m_Segment->lead == Lead::Joystick && !isSteered) {
    // With the stick let go, the long segment gives way to one of 5 steps, which at speed 10 ends
    // 50 units on. Its lead is Tail, so the next frame does not renew it and it runs out.
    SelfMoveToPos(Lead::Tail, m_Segment->direction, SYNC_STOPVAL);
  }
  SendHeading();
}

void clsMoveComp::FollowJoystick(double direction) {
  m_LastMoveTime = battleClock().NowMs();
  if (IsWalking()) CancelMoveTo();
  const bool holdsCourse =
      m_Segment && m_Segment->lead == Lead::Joystick && m_Segment->steps < SYNC_INTERVAL &&
      std::abs(math::RelativeRad(m_Segment->direction, direction)) <= DELTA_DIR_MAX;
  // The end lies 65 steps off but the segment is replaced after 60, so at a steady speed a held
  // stick does not run out of way. At speed 10 that is 650 units, with 50 left when the next
  // segment starts.
  if (!holdsCourse) SelfMoveToPos(Lead::Joystick, direction, SYNC_INTERVAL + SYNC_STOPVAL);
}

void clsMoveComp::SelfMoveToPos(Lead lead, double direction, int steps) {
  const double speed = GetCurSpeed();
  StartToMove(lead, m_CtrlObj.GetPosition() + StepTowards(direction) * speed * steps, direction,
              speed);
}

void clsMoveComp::ThirdMoveToPos(double FinalX, double FinalZ, double CurSpeed) {
  if (IsWalking()) CancelMoveTo();
  if (CurSpeed > 0 && m_CtrlObj.GetObjKind() != ObjKind::Player) {
    // The reported speed tells whether it runs: more than 0.1 above the walking speed counts as a
    // run.
    m_CtrlObj.motion.m_IsRun = CurSpeed > m_CtrlObj.GetMoveSpeed(false) + kNearTheEnd;
  }
  const Vec3 end{FinalX, 0, FinalZ};
  StartToMove(Lead::Replay, end, math::Point2Rotation(m_CtrlObj.GetPosition(), end), CurSpeed);
}

void clsMoveComp::StartToMove(Lead lead, const Vec3& end, double direction, double speed) {
  const double length = GroundDistance(m_CtrlObj.GetPosition(), end);
  m_Segment = {lead, end, direction, length, speed};
  m_IsReplayed = lead == Lead::Replay && m_CtrlObj.GetObjKind() != ObjKind::Player;
  // The last step to where another client has stopped it may well lead backwards.
  const double noTurn = m_IsReplayed ? 2 * speed : 0;
  if (length > noTurn || lead == Lead::Joystick) m_CtrlObj.SetRotationY(direction - Const::PI);
  if (lead != Lead::Replay && !m_IsLocalMove && !global().IsLocalMode) {
    m_Unsent = {end, math::easyRad(m_CtrlObj.GetRotationY()), speed};
  }

  const ActState state = m_CtrlObj.GetState();
  if (state == ActState::Move || state == ActState::Run) return;
  if (m_CtrlObj.GetActionComp().IsCanMove()) return;
  const double runSpeed = m_CtrlObj.GetMoveSpeed(true);
  // With 5 for walking and 9 for running, a speed of 9 gives Run and 8 gives Move; where both are
  // equal the state is Move.
  const bool runs = runSpeed != m_CtrlObj.GetMoveSpeed(false) && runSpeed <= speed;
  m_CtrlObj.CallState(runs ? ActState::Run : ActState::Move);
}

void clsMoveComp::Stop() {
  m_Segment.reset();
  m_MoveTime = 0;
}

void clsMoveComp::OnUpdateMovePos() {
  m_MoveTime += Const::FPS_TIME;
  Segment& segment = *m_Segment;
  const bool isWalk = segment.lead == Lead::Path;
  double speed = GetCurSpeed();
  if (speed <= 0 && segment.lead == Lead::Replay) speed = segment.speed;
  const double left = segment.length - segment.covered;
  // With 25 units to go at speed 10 the steps are 10, 10 and 5, and a remainder of up to 0.1 is
  // taken along with the last step. A path segment has no last step here: CheckWalk decides when
  // its node is reached.
  const bool isLast = !isWalk && speed >= left - kNearTheEnd;
  const double step = isLast ? left : std::min(speed, segment.length);

  const Vec2 drift = m_CtrlObj.motion.m_ExtraSpeed.value_or(Vec2());
  const Vec3 before = m_CtrlObj.GetPosition();
  const Vec3 wanted = before + StepTowards(segment.direction) * step +
                      Vec3{drift.x, -m_CtrlObj.burrow.GetVerticalOffset(), drift.y};
  const Vec3 reached =
      m_IsReplayed ? wanted : m_CtrlObj.FixPosition(wanted, {.CheckCollision = true});
  if (!m_Segment) return;  // whoever heard of the wall has stopped it
  const bool IsSync = CountsForReport(isLast, reached - wanted);
  m_IsUntold = !IsSync && segment.lead != Lead::Replay;
  segment.covered += step;
  ++segment.steps;
  // Stop destroys what segment refers to, so neither it nor CountsForReport can be used after
  // this.
  if (isLast) Stop();
  m_CtrlObj.SetPosition(reached, true, IsSync);
  if (isWalk && m_Segment) CheckWalk(before, speed);
}

// Whether the server is to hear of this step.
bool clsMoveComp::CountsForReport(bool isLast, const Vec3& correction) {
  constexpr int kCorrections = 15;
  Segment& segment = *m_Segment;
  if (segment.lead == Lead::Replay) return false;
  if (isLast || segment.steps % SYNC_POS_INTERVAL == 0) return true;
  // Being pushed off course by a wall adds reports between the regular ones, one for every 15
  // corrected steps that were not reported above.
  const bool isCorrected = std::abs(correction.x) > 0.01 || std::abs(correction.z) > 0.01;
  return segment.lead != Lead::Path && isCorrected && ++segment.corrections % kCorrections == 0;
}

// Between two reports lie several steps: where it stays, the server has to hear of the last one.
void clsMoveComp::TellEnd() {
  if (!std::exchange(m_IsUntold, false) || m_CtrlObj.IsDestroyed()) return;
  m_CtrlObj.SetPosition(m_CtrlObj.burrow.GetPlainPosition(), true, true);
}

// A move in battle mostly ends short of its goal, to which the other clients would go on.
void clsMoveComp::TellHalt() {
  if (!m_Segment || m_Segment->lead == Lead::Replay || !m_CtrlObj.GetBattle()) return;
  if (m_IsLocalMove || global().IsLocalMode || !m_CtrlObj.SyncCombatCheck()) return;
  m_Unsent = {m_CtrlObj.GetPosition(), math::easyRad(m_CtrlObj.GetRotationY()), m_Segment->speed};
  SendHeading();
}

void clsMoveComp::TellGoal(const Vec3& end) {
  if (global().IsLocalMode || !m_CtrlObj.SyncCombatCheck()) return;
  m_Unsent = {end, math::easyRad(m_CtrlObj.GetRotationY()), GetCurSpeed()};
  SendHeading();
}

void clsMoveComp::SendHeading() {
  if (!m_Unsent || m_CtrlObj.IsDestroyed()) return;
  // Headings set while this waits replace each other, so the server gets only the latest.
  if (IsInMainCity(m_CtrlObj) && m_CtrlObj.GetSceneFrame() % DELTA_SEND_PTO_CITY != 0) return;
  const auto [end, yaw, speed] = *std::exchange(m_Unsent, std::nullopt);
  for_caller().Send("s_move_to_pos"_n, {m_CtrlObj.GetUid(), wire::Milli(end.x), wire::Milli(end.z),
                                        wire::Milli(yaw), wire::Milli(speed)});
}

// ---- Walking along a path

void clsMoveComp::MoveToPos(const Vec3& target, WalkOrder order) {
  if (m_CurTargetPos && m_CurTargetPos->x == target.x && m_CurTargetPos->z == target.z) return;
  if (!IsCanMove()) return;
  const Vec3 goal = target;  // it may be a reference to something that the callback changes
  // Has to come before the new order is stored, as EndWalk takes the callback from m_Order.
  if (IsWalking()) CancelMoveTo();
  m_CurTargetPos = goal;
  m_Order = std::move(order);
  m_ReFindCount = 0;
  FindPath();
}

void clsMoveComp::FindPath() {
  constexpr int kRememberedMs = 5000;
  const std::int64_t now = host().time.NowMs();
  const Vec2 target{m_CurTargetPos->x, m_CurTargetPos->z};
  std::erase_if(m_Unreachable,
                [&](const Unreachable& old) { return now - old.since > kRememberedMs; });
  // A target that failed within the last 5 seconds fails at once, without another search.
  if (std::ranges::count(m_Unreachable, target, &Unreachable::target) == 0) {
    const Vec3& here = m_CtrlObj.GetPosition();
    m_MoveToPath = host().world.FindPath(here.x, here.z, target.x, target.y);
    m_NodeIndex = 1;
    if (m_MoveToPath) return PathMoveToPos();
    m_Unreachable.push_back({target, now});
  }
  EndWalk(&WalkOrder::FailedCallback);
}

void clsMoveComp::PathMoveToPos() {
  const Vec2& node = m_MoveToPath->Node(m_NodeIndex);
  const Vec3 end{node.x, 0, node.y};
  StartToMove(Lead::Path, end, math::Point2Rotation(m_CtrlObj.GetPosition(), end), GetCurSpeed());
  const bool isLast = m_NodeIndex + 1 == m_MoveToPath->Count();
  if (!m_Unsent || !m_Segment || !isLast) return;
  // Others see it stop where it will.
  const double way = std::max(m_Segment->length - m_Order.CutPixel.value_or(0), 0.0);
  // With 100 units to go and a CutPixel of 30 the heading ends 70 units on. The segment itself
  // keeps its full length, and CheckWalk does the stopping.
  m_Unsent->end = m_CtrlObj.GetPosition() + StepTowards(m_Segment->direction) * way;
}

void clsMoveComp::CheckWalk(const Vec3& before, double speed) {
  constexpr double kAstray = 2000;  // squared distance from the node
  if (m_CtrlObj.turning.IsRotating() && !m_CtrlObj.motion.InFightFollowState) return;
  if (m_Order.CutPixel && GroundDistance(before, *m_CurTargetPos) <= *m_Order.CutPixel) {
    return FinishMoveTo();
  }

  Segment& segment = *m_Segment;
  const double rest = math::Dist2D(m_CtrlObj.GetPosition(), segment.end);
  // Both sides are squares: at speed 10 the node counts as reached within 10 units.
  if (rest < speed * speed) {
    Stop();
    return ++m_NodeIndex < m_MoveToPath->Count() ? PathMoveToPos() : FinishMoveTo();
  }
  const bool isAstray = segment.covered >= segment.length - kNearTheEnd && rest > kAstray;
  // Counts the steps of less than one unit in this segment, in a row or not; the eleventh leads to
  // a new search.
  const bool isStuck = math::Dist2D(before, m_CtrlObj.GetPosition()) < 1 &&
                       ++segment.stuckSteps > AGAINST_BLOCK_TIMES;
  if (isAstray || isStuck) ReFindPath();
}

void clsMoveComp::ReFindPath() {
  Stop();
  // One order gets up to nine new searches; the tenth call ends the walk through CallBack, as an
  // arrival does.
  ++m_ReFindCount < MAX_REFIND ? FindPath() : FinishMoveTo();
}

void clsMoveComp::EndWalk(Closure<void()> WalkOrder::*callback) {
  // The walk is taken down completely before the callback runs, so the callback can start the next
  // one. TellHalt reads the segment and therefore comes before Stop. A second call finds an empty
  // order and runs nothing.
  const WalkOrder order = std::exchange(m_Order, {});
  m_CtrlObj.motion.__SpeedRate = 1;
  m_CurTargetPos.reset();
  m_MoveToPath.reset();
  TellEnd();
  TellHalt();
  Stop();
  if (order.*callback) (order.*callback)();
}
