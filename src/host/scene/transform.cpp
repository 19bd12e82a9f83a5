/*
 * Builds the axes of a transform from angles and a scale, and takes world points back into its
 * space. The way back needs axes that are perpendicular and equally long, as Of makes them.
 */
#include "host/scene/transform.h"

#include <cmath>

Transform Transform::Of(const Vec3& position, const Vec3& rotation, double scale) {
  const double sinX = std::sin(rotation.x), cosX = std::cos(rotation.x);
  const double sinY = std::sin(rotation.y), cosY = std::cos(rotation.y);
  const double sinZ = std::sin(rotation.z), cosZ = std::cos(rotation.z);
  const auto turn = [&](Vec3 p) {
    p = {p.x * cosZ - p.y * sinZ, p.x * sinZ + p.y * cosZ, p.z};
    p = {p.x, p.y * cosX - p.z * sinX, p.y * sinX + p.z * cosX};
    return Vec3{p.x * cosY + p.z * sinY, p.y, p.z * cosY - p.x * sinY} * scale;
  };
  // The axes are the turned unit vectors: a yaw of 90 degrees takes z to (1, 0, 0).
  return {turn({1, 0, 0}), turn({0, 1, 0}), turn({0, 0, 1}), position};
}

Vec3 Transform::ToLocal(const Vec3& world) const {
  const double square = math::dot(x, x);
  // At scale 0 there is no way back, so any point gives the local origin.
  if (square == 0) return {};
  const Vec3 way = world - origin;
  // Divided by the square, since each axis itself has the length of the scale: at scale 2, 6 units
  // along x give 12 / 4 = 3.
  return Vec3{math::dot(way, x), math::dot(way, y), math::dot(way, z)} * (1 / square);
}

double Transform::Scale() const { return std::sqrt(math::dot(x, x)); }
