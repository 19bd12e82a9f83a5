/*
 * Moves the owner by one frame's speed per update. The goal is taken from the old speed first;
 * then gravity, air drag or ground friction change the speed for the next frame, depending on
 * whether that goal lies above the land. A hit stop, the FlyUp state or a missing speed skips the
 * movement, while the countdown for the top of a jump goes on.
 */
#include "world/component/physicalComp.h"

#include <algorithm>
#include <cmath>

#include "base/formulas.h"
#include "world/action/actionRows.h"
#include "world/action/motionTuning.h"
#include "world/object/clsSceneObj.h"

namespace {

double SlowedBy(double speed, double loss) {
  // The loss cannot turn the speed round: -5 less 2 gives -3, and 1 less 2 gives 0.
  return std::copysign(std::max(std::abs(speed) - loss, 0.0), speed);
}

double GravityOf(const clsSceneObj& object, const Velocity& speed) {
  const ActState state = object.GetState();
  if (speed.IsFixG) return MotionTuning::kTable->PHYSICAL_G;
  if (state == ActState::JumpUp && object.motion.JumpSeq >= 2) {
    return formula::DoubleJumpGravity(speed.step.y);
  }
  const bool jumps = state == ActState::JumpUp || state == ActState::JumpDown;
  return jumps ? formula::JumpGravity(speed.step.y) : formula::Gravity(speed.step.y);
}

void DragInAir(Vec3& step) {
  step.x = SlowedBy(step.x, formula::AirDrag(step.x));
  step.z = SlowedBy(step.z, formula::AirDrag(step.z));
}

// Gives whether that has brought it to rest.
bool RubOnGround(Vec3& step) {
  const double friction = MotionTuning::kTable->PHYSICAL_F_GROUND;
  step.x = SlowedBy(step.x, friction);
  step.z = SlowedBy(step.z, friction);
  // Tested after the loss: with a friction of 2, a speed of 3.5 becomes 1.5 and counts as rest.
  return std::abs(step.x) < friction && std::abs(step.z) < friction;
}

}  // namespace

void clsPhysicalComp::OnUpdate() {
  if (m_TopFrames > 0) --m_TopFrames;
  std::optional<Velocity>& speed = m_CtrlObj.motion.m_Speed;
  if (!speed || m_CtrlObj.GetHitStop() > 0 || m_CtrlObj.GetState() == ActState::FlyUp) return;
  OnPhysicalUpdate(*speed);
}

void clsPhysicalComp::OnPhysicalUpdate(Velocity& speed) {
  const bool floats =
      m_IgnoreGravity || ActionTable::kTable->IGNOREG_ACTIONS.Has(m_CtrlObj.GetState());
  const bool falls = !floats && !IsHover();
  Vec3 goal = m_CtrlObj.burrow.GetPlainPosition() +
              Vec3{speed.step.x, falls ? speed.step.y : 0, speed.step.z};
  const bool isAloft = goal.y > m_CtrlObj.UpdateLandY(goal.x, goal.z);

  if (isAloft && falls) Fall(speed);
  if (isAloft && !floats && !speed.IgnoreAirFriction) DragInAir(speed.step);
  if (!isAloft && RubOnGround(speed.step)) {
    // speed refers into the owner's motion, so nothing below may read it after this.
    m_CtrlObj.ClearSpeed();
    m_CtrlObj.motion.IsClearJumpFlag = true;
  }

  goal = m_CtrlObj.FixPosition(goal, {.CheckCollision = true, .NoCollisionFix = true});
  // The fix may have shifted x and z, so the land is looked up again at the new spot.
  const double ground = m_CtrlObj.UpdateLandY(goal.x, goal.z);
  goal.y = isAloft ? std::max(goal.y, ground) : ground;
  m_CtrlObj.SetPosition(goal, false, m_CtrlObj.SyncCombatCheck());
}

void clsPhysicalComp::Fall(Velocity& speed) {
  constexpr int kTopFrames = 3;
  const double gravity = GravityOf(m_CtrlObj, speed);
  speed.step.y -= gravity;
  // Still rising, but by no more than one frame's gravity: at a gravity of 3, a speed of 5 drops
  // to 2 and marks the top.
  if (speed.step.y > 0 && speed.step.y <= gravity) m_TopFrames = kTopFrames;
}

void clsPhysicalComp::StartHover() { m_HoverStart = m_CtrlObj.GetSceneFrame(); }

bool clsPhysicalComp::IsHover() const {
  return m_HoverStart && m_CtrlObj.GetSceneFrame() - *m_HoverStart <= m_HoverDuration;
}
