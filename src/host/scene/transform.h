#pragma once

#include "core/math.h"

// Where a node stands, how it is turned and how large it is. The world is left-handed: looking
// along +z, +x lies to the right and y points up.
struct Transform {
  Vec3 x{1, 0, 0};  // what one unit along each axis becomes
  Vec3 y{0, 1, 0};
  Vec3 z{0, 0, 1};
  Vec3 origin;

  // Rotation (x, yaw, z) in radians: turned about z, then x, then yaw.
  static Transform Of(const Vec3& position, const Vec3& rotation, double scale);

  Vec3 Direction(const Vec3& local) const { return x * local.x + y * local.y + z * local.z; }
  Vec3 ToWorld(const Vec3& local) const { return origin + Direction(local); }
  Vec3 ToLocal(const Vec3& world) const;
  double Scale() const;  // the same along all axes

  // First `inner`, then `outer`.
  friend Transform operator*(const Transform& outer, const Transform& inner) {
    return {outer.Direction(inner.x), outer.Direction(inner.y), outer.Direction(inner.z),
            outer.ToWorld(inner.origin)};
  }
};
