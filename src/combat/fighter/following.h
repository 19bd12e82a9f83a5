#pragma once

#include "core/closure.h"
#include "core/vec.h"

class clsBaseFighter;

// Keeps a fighter within a distance of another one. It gives a new order to walk once a second.
class Following {
 public:
  enum class Pace { Stop, Walk, Run };
  struct Order {
    double Distance = 0;
    Closure<void()> Callback;  // once, when it has arrived
    bool NotRun = false;
    Closure<Pace()> CheckCallback;  // asked before each new walk until then
  };

  explicit Following(clsBaseFighter& owner) : m_Owner(owner) {}

  void Follow(clsBaseFighter& TargetObj, Order order);
  void CancelFollow();
  void OnFollowUpdate();

  clsBaseFighter* GetFollower() const;  // whom it follows, or none
  double GetFollowDistance() const { return m_Order.Distance; }
  void SetFollowDistance(double Distance);
  bool IsNearFollower();  // looks anew, and may arrive by that

 private:
  void Arrive();
  void WalkOn(const Vec3& goal);

  clsBaseFighter& m_Owner;
  Ref<clsBaseFighter> m_FollowFighter;
  Order m_Order;
  bool m_IsNearFollower = false;
};
