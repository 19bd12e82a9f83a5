/*
 * Tells whether two solids touch, where a segment first meets one and which of its points is
 * nearest to a given one. The sphere around a solid rules out distant cases cheaply before a box
 * is looked at closely. The box tests rely on axes of length 1 and half sizes in world units, as
 * Solid::Box prepares them.
 */
#include "host/scene/solid.h"

#include <algorithm>
#include <cmath>

namespace {

bool BoxesTouch(const Solid& a, const Solid& b) {
  const Vec3 way = b.centre - a.centre;
  // Two boxes are apart if they are so along an axis of one of them or across two of these.
  const auto apart = [&](const Vec3& axis) {
    // Half the extent of both boxes along the axis, added up. Two boxes of half size 1, aligned
    // and 3 apart along x, give 3 > 2 and are apart; at a distance of 2 they still touch. The axis
    // need not have length 1, as its length scales both sides alike.
    double reach = 0;
    for (int i = 0; i < 3; ++i) {
      reach += a.half[i] * std::abs(math::dot(axis, a.axes[i])) +
               b.half[i] * std::abs(math::dot(axis, b.axes[i]));
    }
    return std::abs(math::dot(axis, way)) > reach;
  };
  for (int i = 0; i < 3; ++i) {
    if (apart(a.axes[i]) || apart(b.axes[i])) return false;
    for (const Vec3& other : b.axes) {
      const Vec3 across = math::cross(a.axes[i], other);
      constexpr double kParallel = 1e-9;  // then it tells nothing
      // Parallel edges have a cross product near zero, and rounding would then decide the
      // comparison.
      if (math::dot(across, across) > kParallel && apart(across)) return false;
    }
  }
  return true;
}

}  // namespace

Solid Solid::Sphere(const Vec3& centre, double radius) {
  Solid solid;
  solid.centre = centre;
  solid.reach = radius;
  return solid;
}

Solid Solid::Box(const Transform& place, const Vec3& half) {
  const double scale = place.Scale();
  // Without a size the axes have no direction, and the division by the scale below would fail.
  // What is left is a point.
  if (scale == 0) return Sphere(place.origin, 0);
  Solid solid;
  solid.centre = place.origin;
  // Half the diagonal: half sizes (1, 2, 2) at scale 2 give 3 * 2 = 6.
  solid.reach = std::sqrt(math::dot(half, half)) * scale;
  solid.isBox = true;
  const Vec3 axes[] = {place.x, place.y, place.z};
  const double sizes[] = {half.x, half.y, half.z};
  for (int i = 0; i < 3; ++i) {
    solid.axes[i] = axes[i] * (1 / scale);
    solid.half[i] = sizes[i] * scale;
  }
  return solid;
}

Vec3 Solid::Nearest(const Vec3& point) const {
  const Vec3 way = point - centre;
  if (!isBox) {
    const double distance = std::sqrt(math::dot(way, way));
    // A point at the centre counts as inside, so the division never sees a distance of 0.
    return distance <= reach ? point : centre + way * (reach / distance);
  }
  Vec3 nearest = centre;
  for (int i = 0; i < 3; ++i) {
    // Clamped along each axis by itself. For an unturned box at the origin with half size 1, (3,
    // 0.5, 0) becomes (1, 0.5, 0).
    nearest = nearest + axes[i] * std::clamp(math::dot(way, axes[i]), -half[i], half[i]);
  }
  return nearest;
}

bool DoTouch(const Solid& a, const Solid& b) {
  const double reach = a.reach + b.reach;
  if (math::distance3Square(a.centre, b.centre) > reach * reach) return false;
  if (a.isBox && b.isBox) return BoxesTouch(a, b);
  // For two spheres the test of the reaches above was already exact.
  if (!a.isBox && !b.isBox) return true;
  const Solid& box = a.isBox ? a : b;
  const Solid& sphere = a.isBox ? b : a;
  return math::distance3Square(box.Nearest(sphere.centre), sphere.centre) <=
         sphere.reach * sphere.reach;
}

std::optional<double> Cross(const Vec3& a, const Vec3& b, const Solid& solid) {
  const Vec3 way = b - a;
  const Vec3 from = a - solid.centre;

  // The sphere, or the one around the box.
  const double square = math::dot(way, way);
  const double along = math::dot(from, way);
  const double outside = math::dot(from, from) - solid.reach * solid.reach;
  // From outside, the way misses if it does not lead closer or if its line passes the sphere by.
  // This also catches a == b outside, where the division by `square` below would fail.
  if (outside > 0 && (along >= 0 || along * along < square * outside)) return std::nullopt;
  if (!solid.isBox) {
    if (outside <= 0) return 0;
    // The smaller root is the entry. From 0 to 10 along x, a sphere of radius 1 at 5 gives (50 -
    // 10) / 100 = 0.4.
    const double at = (-along - std::sqrt(along * along - square * outside)) / square;
    return at <= 1 ? std::optional(at) : std::nullopt;
  }

  // The part of the way that lies between the box's faces, narrowed down axis by axis. It starts
  // as the whole segment, so a start inside the box yields 0.
  double enter = 0;
  double leave = 1;
  for (int i = 0; i < 3; ++i) {
    const double start = math::dot(from, solid.axes[i]);
    const double speed = math::dot(way, solid.axes[i]);
    // The way runs parallel to these two faces: it lies between them all along or not at all.
    if (speed == 0) {
      if (std::abs(start) > solid.half[i]) return std::nullopt;
      continue;
    }
    const double first = (-solid.half[i] - start) / speed;
    const double second = (solid.half[i] - start) / speed;
    enter = std::max(enter, std::min(first, second));
    leave = std::min(leave, std::max(first, second));
    if (enter > leave) return std::nullopt;
  }
  return enter;
}
