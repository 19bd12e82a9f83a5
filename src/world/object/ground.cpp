/*
 * Answers two questions about the blocked cells of the world: whether a straight way is free, and
 * where a step into a wall leads instead. The first samples points along the line. The second has
 * WallSlide choose a direction from the free cells around the start, and SlideAlongWall then tests
 * where that would end.
 */
#include "world/object/ground.h"

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/const.h"
#include "core/math.h"

namespace {

constexpr double kOctant = Const::PI / 4;
constexpr double kSlideMargin = 0.1;  // radians; a step that points so straight at a wall stops
constexpr double kLeastSlide = 5;

// The slide along x and z for a step of length `most` in direction r, by the cells around its
// start.
std::optional<Vec2> WallSlide(const Vec3& from, double r, double most) {
  // Directions are compared in eighths of a turn: 0 is +z, 2a is +x, 4a is -z and 6a is -x. The
  // tests expect r between 0 and 8a.
  constexpr double a = kOctant, e = kSlideMargin, s = kLeastSlide;
  const auto isFree = [&](int dx, int dz) {
    return !host().world.Blocked(from.x + dx * Const::GRID_SIZE, from.z + dz * Const::GRID_SIZE);
  };
  const auto within = [r](double low, double high) { return low < r && r < high; };
  const auto along = [&](double axis) {
    // Up to 45 degrees off the axis the whole length is kept, beyond that it shrinks. At 67.5
    // degrees the share is 0.25, so 40 becomes 10, while 10 would become 2.5 and is raised to 5.
    const double share = 1 - std::abs(axis - r) / (2 * a);
    return std::max(s, share >= 0.5 ? most : most * share);
  };

  if (isFree(1, 0) && isFree(-1, 0)) {
    if (within(e, 4 * a - e)) return Vec2{along(2 * a), 0};
    if (within(4 * a + e, 8 * a - e)) return Vec2{-along(6 * a), 0};
  } else if (isFree(0, 1) && isFree(0, -1)) {
    // +z lies where the circle closes, so the axis is 8a when coming from the -x side and 0
    // otherwise.
    if (r < 2 * a - e || r > 6 * a + e) return Vec2{0, along(r > 6 * a ? 8 * a : 0)};
    if (within(2 * a + e, 6 * a - e)) return Vec2{0, -along(4 * a)};
  } else if (isFree(-1, 1) && isFree(1, -1)) {
    if (within(a + e, 5 * a - e)) return Vec2{s, -s};
    if (r > 5 * a + e || r < a - e) return Vec2{-s, s};
  } else if (isFree(1, 1) && isFree(-1, -1)) {
    if (within(3 * a + e, 7 * a - e)) return Vec2{-s, -s};
    if (r < 3 * a - e || r > 7 * a + e) return Vec2{s, s};
  } else if (isFree(1, 0) && !isFree(0, 1)) {  // the corners
    if (r < 2 * a) return Vec2{s, 0};
    if (within(4 * a, 6 * a)) return Vec2{0, -s};
  } else if (isFree(1, 0)) {
    if (r > 6 * a) return Vec2{0, s};
    if (r < 4 * a) return Vec2{s, 0};
  } else if (isFree(-1, 0) && !isFree(0, 1)) {
    if (r > 7 * a) return Vec2{-s, 0};
    if (within(2 * a, 4 * a)) return Vec2{0, -s};
  } else if (isFree(-1, 0)) {
    if (r < a) return Vec2{0, s};
    if (r > 4 * a) return Vec2{-s, 0};
  } else {
    return {};
  }
  // There is a wall, but the step points too straight at it or away from the open sides. A zero
  // slide keeps the object in place, unlike the empty result above.
  return Vec2();
}

}  // namespace

bool IsWayFree(const Vec3& from, const Vec3& to) {
  constexpr double kStep = Const::GRID_SIZE / 2.0;
  const double length = GroundDistance(from, to);
  if (length <= Const::GRID_SIZE) return true;
  // Half a cell per sample: a way of 2.2 cells is tested at 0.5, 1, 1.5 and 2. The two ends are
  // not tested, so the caller has to check the goal itself.
  for (double gone = kStep; gone < length; gone += kStep) {
    const Vec3 point = math::Lerp(from, to, gone / length);
    if (host().world.Blocked(point.x, point.z)) return false;
  }
  return true;
}

std::optional<Vec3> SlideAlongWall(const Vec3& from, const Vec3& to, double speed) {
  const std::optional<Vec2> slide =
      WallSlide(from, math::Point2Rotation(from, to), std::min(GroundDistance(from, to), speed));
  if (!slide) return {};
  // If the full slide ends in a blocked cell, its x part is tried alone, then its z part.
  for (const Vec2& way : {*slide, Vec2{slide->x, 0}, Vec2{0, slide->y}}) {
    const Vec3 point{from.x + way.x, from.y, from.z + way.y};
    if (!host().world.Blocked(point.x, point.z)) return point;
  }
  return from;
}
