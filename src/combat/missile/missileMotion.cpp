/*
 * Pure functions that turn headings, offsets and speeds into directions and steps. MissileFlight
 * calls them with its own state; they keep none. Directions have length 1, so a caller scales them
 * by a speed.
 */
#include "combat/missile/missileMotion.h"

#include <algorithm>
#include <cmath>

#include "base/const.h"
#include "core/math.h"

namespace missileMotion {

Vec3 UnitOr(const Vec3& way, const Vec3& otherwise) {
  constexpr double kNoLength = 1e-9;
  const double length = std::sqrt(math::dot(way, way));
  return length < kNoLength ? otherwise : way * (1 / length);
}

Vec3 DirectionOf(const Heading& heading) {
  const double level = std::cos(heading.pitch);
  return {level * std::sin(heading.yaw), std::sin(heading.pitch), level * std::cos(heading.yaw)};
}

Heading Along(const Vec3& way, const Heading& before) {
  const Vec3 unit = UnitOr(way, {});
  if (unit == Vec3()) return before;
  const double yaw = std::atan2(unit.x, unit.z);
  // The yaw is kept from 0 to a full turn: -1/2 pi becomes 3/2 pi. The clamp keeps a rounding
  // error out of asin, which would give NaN.
  return {yaw < 0 ? yaw + Const::PIPI : yaw, std::asin(std::clamp(unit.y, -1.0, 1.0)), before.roll};
}

Vec3 TranslatePos(const Vec3& offset, const Heading& heading) {
  const Vec3 forward = DirectionOf(heading);
  const Vec3 top{0, std::cos(heading.roll), std::sin(heading.roll)};
  // Straight up without roll, top and forward lie on one line and their product has no length, so
  // +x stands in.
  const Vec3 right = UnitOr(math::cross(top, forward), {1, 0, 0});
  return right * offset.x + math::cross(forward, right) * offset.y + forward * offset.z;
}

Vec3 TurnedTowards(const Vec3& direction, const Vec3& way, double DeltaRad) {
  constexpr double kInLine = 0.99;
  const Vec3 goal = UnitOr(way, direction);
  const double cosine = math::dot(direction, goal);
  // The snap ignores DeltaRad, even one of 0. It also keeps out the cases where `sideways` would
  // have almost no length to normalize.
  if (std::abs(cosine) >= kInLine) return goal;
  const double turn = std::min(std::acos(cosine), DeltaRad);
  const Vec3 sideways = math::normalize(goal - direction * cosine);
  return direction * std::cos(turn) + sideways * std::sin(turn);
}

double FadingSpeed(double BreakSpeed, double BreakTime, double life) {
  if (BreakSpeed <= 0 || BreakTime <= 0) return 0;
  return BreakSpeed * std::max(1 - life / BreakTime, 0.0);
}

Vec3 ParabolaStep(const Parabola& parabola, double yaw, int frames) {
  const double ahead = parabola.SpeedX / Const::FPS;
  // SpeedY is not divided by the frame rate as SpeedX is. In frame 1, a SpeedY of 10 and a Gravity
  // of 2 rise by 9.
  const double rise = parabola.SpeedY - parabola.Gravity * ((frames - 1) * Const::FPS_TIME + 0.5);
  return {ahead * std::sin(yaw), rise, ahead * std::cos(yaw)};
}

Vec3 CirclePoint(double Radius, double degrees, const Heading& heading) {
  const double angle = math::Radians(degrees);
  return TranslatePos({-Radius * std::sin(angle), 0, Radius * std::cos(angle)}, heading);
}

}  // namespace missileMotion
