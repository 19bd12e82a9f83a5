/*
 * Turns an object over several frames, and sinks it into the ground and raises it again. RotateTo
 * sets the goal and a signed step, OnRotateUpdate moves towards the goal, and Finish runs the
 * callback. Burrow keeps a height offset that is applied or taken away when its animation ends, or
 * at once without one. SetPosition adds that offset, so it must be given heights without it.
 */
#include "world/object/motion.h"

#include <cmath>

#include "base/const.h"
#include "core/math.h"
#include "world/action/actionComp.h"
#include "world/object/clsSceneObj.h"

// ---- Turning

bool Turning::RotateTo(double direction, bool IgnoreState, Closure<void()> Callback) {
  const double yaw = direction - Const::PI;
  const double turn = math::RelativeRad(m_Owner.GetRotationY(), yaw);
  // A new turn takes the place of a running one, whose callback is dropped without being called.
  m_RotateCallback = std::move(Callback);
  m_DstRotate = yaw;
  if (std::abs(turn) <= m_Owner.GetRotateSpeed()) {
    if (std::abs(turn) > 0.001) m_Owner.SetRotationY(yaw);
    Finish();
    return true;
  }
  m_RotaSpeed = std::copysign(m_Owner.GetRotateSpeed(), turn);
  if (!IgnoreState) m_Owner.GetActionComp().CallCmd(turn > 0 ? "turnright"_n : "turnleft"_n);
  return false;
}

bool Turning::FaceTo(const clsSceneObj& TargetObj, bool IgnoreState, Closure<void()> Callback) {
  const Vec3 &here = m_Owner.GetPosition(), &there = TargetObj.GetPosition();
  if (here.x != there.x || here.z != there.z) {
    return RotateTo(math::Point2Rotation(here, there), IgnoreState, std::move(Callback));
  }
  if (Callback) Callback();
  return true;
}

bool Turning::CanRotate() const { return TraitsOf(m_Owner.GetState()).canRotate; }

void Turning::OnRotateUpdate() {
  constexpr int kLeadFrames = 15;  // of a turning animation, before the body follows
  // A state that cannot rotate only pauses the turn: the goal stays, and the steps go on once the
  // state allows them.
  if (!m_DstRotate || !CanRotate()) return;
  const ActState state = m_Owner.GetState();
  const bool isPlayed = state == ActState::TurnLeft || state == ActState::TurnRight;
  if (isPlayed && m_Owner.GetActionComp().GetCurFrame() <= kLeadFrames) return;

  const double yaw = m_Owner.GetRotationY();
  // With 0.5 left and a step of 0.2, two frames leave 0.3 and then 0.1; the third sets the goal
  // itself, so the turn never swings past it.
  if (std::abs(math::RelativeRad(yaw, *m_DstRotate)) > std::abs(m_RotaSpeed)) {
    return m_Owner.SetRotationY(yaw + m_RotaSpeed);
  }
  m_Owner.SetRotationY(*m_DstRotate);
  Finish();
}

void Turning::Cancel() {
  m_DstRotate.reset();
  m_RotateCallback = nullptr;
}

void Turning::Finish() {
  m_DstRotate.reset();
  // The member is emptied before the call, so a callback that starts another turn keeps its new
  // goal and callback.
  if (const auto callback = std::exchange(m_RotateCallback, nullptr)) callback();
}

// ---- Burrowing

void Burrow::StartDunLand(Name Animation, double VerticalOffset, Done Callback) {
  auto done = [this, VerticalOffset, Callback = std::move(Callback)](bool finished) {
    m_bDunLanding = false;
    if (finished) {
      m_bDunLand = true;
      RefreshVerticalOffset(VerticalOffset);
    }
    if (Callback) Callback(finished);
  };
  if (Animation.Empty()) return done(true);
  Play(Animation, std::move(done));
  m_Owner.GetActionComp().Reset();
}

void Burrow::StopDunLand(Name Animation, Done Callback) {
  auto done = [this, Callback = std::move(Callback)](bool finished) {
    ClearVerticalOffset();
    m_bDunLanding = m_bDunLand = false;
    if (Callback) Callback(finished);
  };
  if (!Animation.Empty()) return Play(Animation, std::move(done));
  if (m_bDunLanding) m_Owner.progress.SetAnimEndCallback(nullptr);  // or it would sink after all
  done(false);
}

void Burrow::Play(Name Animation, Done done) {
  m_bDunLanding = true;
  m_Owner.progress.SetAnimEndCallback(std::move(done));
  m_Owner.GetActionComp().PlayAnimation(Animation);
}

Vec3 Burrow::GetPlainPosition() const {
  return m_Owner.GetPosition() - Vec3{0, m_VerticalOffset, 0};
}

void Burrow::RefreshVerticalOffset(double offset) {
  // The old offset comes off and the new one is stored before SetPosition adds it. From a height
  // of 10, an offset of -3 leads to 7; going back to 0 computes 7 + 3 = 10.
  const Vec3 plain = m_Owner.GetPosition() - Vec3{0, std::exchange(m_VerticalOffset, offset), 0};
  m_Owner.SetPosition(plain, false);
}
