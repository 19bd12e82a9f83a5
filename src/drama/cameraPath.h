#pragma once

#include <optional>

#include "core/vec.h"

// The mathematics of the cut-scene camera. Angles are in degrees: H from +z towards +x, V upwards,
// R the roll.

struct ViewAngles {
  double H = 0, V = 0, R = 0;
};

Vec3 ViewDirection(const ViewAngles& angles);
// H and V of the way from one point to another, without a roll.
ViewAngles AnglesBetween(const Vec3& SrcPos, const Vec3& DstPos);
Vec3 RolledUp(const Vec3& SrcPos, const Vec3& DstPos, double R);

// One value on its way to a goal, by the same step in each frame. A step that would never arrive
// puts it there at once.
struct AxisGlide {
  double goal, step;

  double From(double now) const;
};

// A move of the camera. What it does not steer stays free for another that runs at the same time.
struct CameraPath {
  // Circles round a centre, with X pointing from there to where it began.
  struct Orbit {
    Orbit(const Vec3& Center, const Vec3& SrcPos, const Vec3& Up, AxisGlide angle, bool isLevel);

    Vec3 Center, X, Y;
    double radius, height;
    AxisGlide angle;
    double progress = 0;
  };

  std::optional<AxisGlide> x, y, z, H, V, R;
  std::optional<Orbit> orbit;
  std::optional<Vec3> TargetPos;  // looked at all the way
  std::optional<Vec3> Up;         // kept all the way
  double frames = 1e9;            // it takes at most

  void MoveTo(const Vec3& SrcPos, const Vec3& EndPos, double frames);
  // One frame. True when everything has arrived.
  bool Step(Vec3& SrcPos, ViewAngles& angles);
};
