#pragma once

#include "combat/hitInfo.h"
#include "core/pool.h"

// Points that take damage in a fighter's place, the oldest first. The key of a shield is the pid of
// its buff, which ends when the points are used up.
class Shields {
 public:
  explicit Shields(clsBaseFighter& owner) : m_Owner(owner) {}

  void AddDamageAbsorb(int Key, double AbsorbValue);
  void RemoveDamageAbsorb(int Key);
  double AbsorbDamage(double Damage, HitInfo& hit);  // what is left of it

 private:
  struct Shield {
    int key;
    double points;
  };

  clsBaseFighter& m_Owner;
  PoolVector<Shield> m_DamageAbsorbList;
};
