#pragma once

#include <optional>

#include "host/scene/transform.h"

// A sphere or a box somewhere in the world.
struct Solid {
  Vec3 centre;
  double reach = 0;  // radius of the sphere around it; of the sphere itself if it is one
  bool isBox = false;
  Vec3 axes[3];         // of the box, of length 1
  double half[3] = {};  // its half size along them

  static Solid Sphere(const Vec3& centre, double radius);
  static Solid Box(const Transform& place, const Vec3& half);

  Vec3 Nearest(const Vec3& point) const;  // the point itself if it lies inside
};

bool DoTouch(const Solid& a, const Solid& b);
// How far along from a to b (0 to 1) the solid is met first, none if it is missed.
std::optional<double> Cross(const Vec3& a, const Vec3& b, const Solid& solid);
