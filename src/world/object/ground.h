#pragma once

#include <cmath>
#include <optional>

#include "core/vec.h"

// Ways over the walk grid of the present world.

// One unit along a direction, which counts from +z towards +x.
inline Vec3 StepTowards(double direction) { return {std::sin(direction), 0, std::cos(direction)}; }
inline double GroundDistance(const Vec3& a, const Vec3& b) {
  return std::sqrt((a.x - b.x) * (a.x - b.x) + (a.z - b.z) * (a.z - b.z));
}

// Whether no blocked cell lies between two points. Those within one cell's length always are free.
bool IsWayFree(const Vec3& from, const Vec3& to);
// Where a step that would end in a wall leads instead, `speed` at most: along the wall, or nowhere.
// None if there is no wall to slide along.
std::optional<Vec3> SlideAlongWall(const Vec3& from, const Vec3& to, double speed);
