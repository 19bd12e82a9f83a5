#include "combat/fighter/following.h"

#include "base/const.h"
#include "combat/fighter/fighter.h"
#include "world/object/ground.h"

void Following::Follow(clsBaseFighter& TargetObj, Order order) {
  const bool IsRun = !order.NotRun;
  m_FollowFighter = &TargetObj;
  m_Order = std::move(order);
  m_IsNearFollower = false;

  Vec3 goal = TargetObj.GetPosition();
  if (TargetObj.IsNoPathTo()) goal = m_Owner.CheckPath(goal, m_Owner.GetRadius());
  if (!IsNearFollower() && m_FollowFighter) m_Owner.MoveToPos(goal, {.IsRun = IsRun});
}

void Following::CancelFollow() {
  m_FollowFighter = nullptr;
  m_Order = {};
}

clsBaseFighter* Following::GetFollower() const { return m_FollowFighter.Get(); }

void Following::SetFollowDistance(double Distance) {
  if (std::exchange(m_Order.Distance, Distance) != Distance) m_IsNearFollower = false;
}

bool Following::IsNearFollower() {
  OnFollowUpdate();
  return m_IsNearFollower;
}

void Following::OnFollowUpdate() {
  const clsBaseFighter* const target = m_FollowFighter.Get();
  if (!target || m_Owner.GetHitStop() > 0 || m_Owner.GetStiff() > 0) return;

  Vec3 goal = target->GetPosition();
  double allowed = m_Order.Distance;
  if (target->IsNoPathTo()) {
    goal = m_Owner.CheckPath(goal);
    allowed = std::max(allowed - GroundDistance(goal, target->GetPosition()), 0.0);
  }
  if (GroundDistance(m_Owner.GetPosition(), goal) <= allowed) {
    Arrive();
  } else if ((m_Owner.GetSceneFrame() + m_Owner.GetObjUid()) % Const::FPS == 0) {
    WalkOn(goal);  // each in a frame of its own: a search for a path is dear
  }
}

void Following::Arrive() {
  m_IsNearFollower = true;
  m_Owner.CancelMoveTo();
  m_Order.CheckCallback = nullptr;
  if (const auto arrived = std::exchange(m_Order.Callback, nullptr)) arrived();
}

void Following::WalkOn(const Vec3& goal) {
  m_IsNearFollower = false;
  if (m_Owner.turning.IsRotating() || !m_Owner.IsIdle()) return;

  bool IsRun = m_Owner.motion.m_IsRun;
  if (m_Order.CheckCallback) {
    const Pace pace = m_Order.CheckCallback();
    if (pace == Pace::Stop) return CancelFollow();
    IsRun = pace == Pace::Run;
    m_Owner.motion.m_IsRun = !IsRun;  // so that the order sets its speed anew
  }
  m_Owner.MoveToPos(goal, {.IsRun = IsRun});
}
