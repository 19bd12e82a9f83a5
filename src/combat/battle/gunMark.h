#pragma once

#include <vector>

#include "core/handle.h"

class clsBaseFighter;
class clsSceneObj;

// To whom the sight goes by itself while the hero has his gun in hand.
class GunMark {
 public:
  static constexpr double kReach = 1800;

  // Whoever has the lowest is marked: the nearest before him that a shot can meet. `gap` is how
  // far the hero would have to turn, in degrees.
  double CostOf(const clsSceneObj& hero, const clsBaseFighter& enemy, double gap) const;
  // In each frame. An enemy at whom he shoots in vain is left until he lets go of the trigger.
  void Follow(clsSceneObj* marked, bool shoots);

  void AimByHand();  // a drag wins for a while
  bool IsAimedByHand() const;

 private:
  Ref<clsSceneObj> m_Marked;
  double m_Hp = 0, m_Since = 0;              // its health, and when that changed
  std::vector<const clsSceneObj*> m_InVain;  // some may be gone
  double m_HandUntil = 0;                    // ms
};
