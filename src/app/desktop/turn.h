#pragma once

#include <cmath>
#include <numbers>

#include "core/vec.h"

namespace desktop {

constexpr double kTurn = 2 * std::numbers::pi;  // all round
constexpr double kGoldenAngle = 2.39996;        // steps of it never meet, and spread evenly
constexpr Vec3 kUp{0, 1, 0};

// A way along the ground.
inline Vec3 Around(double angle, double radius) {
  return {std::sin(angle) * radius, 0, std::cos(angle) * radius};
}

}  // namespace desktop
