#pragma once

#include <optional>

#include "core/vec.h"

class clsMonster;

// Outside a battle a monster with a ClientWander strolls about, so far from where it first stood.
class Wandering {
 public:
  explicit Wandering(clsMonster& owner) : m_Owner(owner) {}

  void Start();

 private:
  void OnRandomMove();

  clsMonster& m_Owner;
  std::optional<Vec3> m_CenterPos;
};
