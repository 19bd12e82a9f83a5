#pragma once

#include "core/vec.h"

class clsBaseFighter;

// What the hero has before him in the middle of the picture.
class Sight {
 public:
  explicit Sight(const clsBaseFighter& hero);

  // Up to so far away: on the ground or on an enemy. With the gun in hand it also finds the enemy
  // that it misses by a hair, in radians.
  static constexpr double kHair = 0.07;
  Vec3 AimPoint(double reach, double hair = kHair) const;

  // The line of sight from beside the hero on: what is nearer to the camera, such as a wall behind
  // him, is in nobody's way.
  Vec3 from, forward;

 private:
  const clsBaseFighter& m_Hero;
};
