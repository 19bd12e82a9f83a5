#pragma once

#include <cstdint>

#include "core/closure.h"

class clsBaseFighter;
class clsMonster;

// Gets a fighter away from a target that is well within its least distance of attack.
class StepBack {
 public:
  explicit StepBack(clsMonster& owner) : m_Owner(owner) {}

  bool IsInBackCD() const;
  bool IsTooNear(const clsBaseFighter& target, double keptDistance) const;
  // False, with a line in the log, for an attack that would not reach from where it steps to.
  bool CanReach(double reach) const;
  // False if it stays where it is; `arrived` is then not called.
  bool MoveBack(clsBaseFighter& target, double reach, bool isChasing, Closure<void()> arrived = {});

 private:
  void BackAway(const clsBaseFighter& target, bool isChasing, Closure<void()> arrived);
  void RunAway(clsBaseFighter& target, double length, Closure<void()> arrived);

  clsMonster& m_Owner;
  std::int64_t m_ReadyTime = 0;  // ms
};
