/*
 * Moves a fighter through a list of speeds, one step a frame, while its state is Skill. A move
 * started here goes along the facing, checked against the scene at each step, and online its
 * expected end is told to the server at the start. One begun by ServerStartForceMove glides along
 * the straight line to the given end instead. Begin loads the lists for both; OnUpdate, FindEntry
 * and GetRest share the index and the frame counter into them.
 */
#include "world/component/forceMoveComp.h"

#include <algorithm>

#include "base/const.h"
#include "base/global.h"
#include "base/messages.h"
#include "core/math.h"
#include "link/wire.h"
#include "world/object/clsSceneObj.h"
#include "world/object/ground.h"

void clsForceMoveComp::StartForceMove(ForceMove move) {
  Begin(std::move(move));
  // GetRest counts nothing while no move is on, so the flag has to be set before the end is
  // reckoned.
  m_IsForceMove = true;
  Announce(m_Move, m_CtrlObj.GetPosition() + StepTowards(GetDirection()) * GetRest().distance);
}

void clsForceMoveComp::StartForceMoveXY(ForceMove move, const Vec3& MovePos) {
  // Only the lists are taken over, so this move goes forward and ignores the joystick.
  Begin({std::move(move.SpeedList), std::move(move.FrameList)});
  m_IsForceMove = true;
  Announce(m_Move, MovePos);
}

void clsForceMoveComp::ServerStartForceMove(ForceMove move, double FinalX, double FinalZ) {
  Begin(std::move(move));
  const Vec3 start = m_CtrlObj.burrow.GetPlainPosition(), end{FinalX, start.y, FinalZ};
  m_ServerMove = {start, end};
  if (start != end) m_CtrlObj.SetRotationY(math::Point2Rotation(start, end) + Const::PI);
}

void clsForceMoveComp::EndForceMove() {
  m_IsForceMove = false;
  m_ServerMove.reset();
}

void clsForceMoveComp::Begin(ForceMove move) {
  m_Move = std::move(move);
  const std::size_t entries = std::min(m_Move.SpeedList.size(), m_Move.FrameList.size());
  m_Move.SpeedList.resize(entries);
  m_Move.FrameList.resize(entries);
  m_NowIndex = 0;
  m_NowMoveFrame = 0;
}

void clsForceMoveComp::TellLeap(const Vec3& from) const {
  const Vec3& here = m_CtrlObj.GetPosition();
  // One frame at a speed equal to the distance covers the whole leap: 120 units become the lists
  // {120} and {1}.
  Announce({{GroundDistance(from, here)}, {1}}, here);
}

void clsForceMoveComp::Announce(const ForceMove& move, const Vec3& end) const {
  if (global().IsLocalMode) return;
  Table speeds, frames;
  for (const double speed : move.SpeedList) speeds.Push(speed);
  for (const int count : move.FrameList) frames.Push(count);
  const Vec3 reached = host().world.CheckScenePath(m_CtrlObj.GetPosition(), end);
  for_caller().Send("s_force_move"_n, {m_CtrlObj.GetUid(), speeds, frames, wire::Milli(reached.x),
                                       wire::Milli(reached.z)});
  m_CtrlObj.SyncRotationY();  // the others turn him the way that he goes
}

clsForceMoveComp::Rest clsForceMoveComp::GetRest() const {
  Rest rest;
  if (!m_IsForceMove && !m_ServerMove) return rest;
  for (std::size_t i = m_NowIndex; i < m_Move.FrameList.size(); ++i) {
    // Frames already done count only against the present entry. With speeds {10, 5}, frames {3, 4}
    // and one frame done, 2 * 10 + 4 * 5 = 40 units remain over 6 frames.
    const int frames = std::max(m_Move.FrameList[i] - (i == m_NowIndex ? m_NowMoveFrame : 0), 0);
    rest.distance += m_Move.SpeedList[i] * frames;
    rest.frames += frames;
  }
  return rest;
}

// ---- The frame

void clsForceMoveComp::OnUpdate() {
  if (!m_IsForceMove && !m_ServerMove) return;
  if (m_CtrlObj.IsDead() || m_CtrlObj.GetState() != ActState::Skill) return EndForceMove();

  if (FindEntry()) {
    const double speed = m_Move.SpeedList[m_NowIndex];
    ++m_NowMoveFrame;
    if (!m_ServerMove) StepAhead(speed);
    if (m_ServerMove && StepToEnd(speed)) return EndForceMove();
    // Asked again after the step, so that the move ends in the frame of its last step and not one
    // later.
    if (FindEntry()) return;
  }
  if (m_ServerMove) m_CtrlObj.SetPosition(m_ServerMove->end);
  EndForceMove();
}

bool clsForceMoveComp::FindEntry() {
  const std::vector<int>& frames = m_Move.FrameList;
  while (m_NowIndex < frames.size() && m_NowMoveFrame >= frames[m_NowIndex]) {
    ++m_NowIndex;
    m_NowMoveFrame = 0;
  }
  return m_NowIndex < frames.size();
}

double clsForceMoveComp::GetDirection() const {
  return m_CtrlObj.GetRotationY() + (m_Move.IsReverse ? 0 : Const::PI);
}

void clsForceMoveComp::StepAhead(double speed) {
  double direction = GetDirection();
  if (const std::optional<double> stick = m_CtrlObj.GetMoveCmd(); stick && m_Move.IsAllowControl) {
    const double yaw = m_CtrlObj.GetRotationY(), limit = std::abs(m_Move.LimitRotation);
    const double turn = math::RelativeRad(yaw, *stick + Const::PI);
    m_CtrlObj.SetRotationY(yaw + std::clamp(turn, -limit, limit));
    direction = m_CtrlObj.GetRotationY() + Const::PI;
  }
  const Vec3 here = m_CtrlObj.burrow.GetPlainPosition();
  m_CtrlObj.SetPosition(host().world.CheckScenePath(here, here + StepTowards(direction) * speed));
}

bool clsForceMoveComp::StepToEnd(double speed) {
  auto& [start, end, covered] = *m_ServerMove;
  const double length = GroundDistance(start, end);
  covered += speed;
  // With a length of 100 and a speed of 30 the shares are 0.3, 0.6 and 0.9; the fourth step would
  // overshoot and lands on the end instead.
  const bool isThere = covered >= length || length == 0;
  m_CtrlObj.SetPosition(isThere ? end : math::Lerp(start, end, covered / length));
  return isThere;
}
