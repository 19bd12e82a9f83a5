#pragma once

#include "core/vec.h"

// The mathematics of a missile's flight. A step is the way of one frame, speeds are units a second.
namespace missileMotion {

// In radians. A yaw of 0 is +z, a quarter turn +x; the pitch counts upwards.
struct Heading {
  double yaw = 0, pitch = 0, roll = 0;

  friend bool operator==(const Heading&, const Heading&) = default;
};

Vec3 UnitOr(const Vec3& way, const Vec3& otherwise);  // that stands in for a way without length
Vec3 DirectionOf(const Heading& heading);             // of length 1
// Along a way, with the roll that it had. A way without length changes nothing.
Heading Along(const Vec3& way, const Heading& before = {});
// Right, up and ahead of a heading, in the axes of the world.
Vec3 TranslatePos(const Vec3& offset, const Heading& heading);

// A direction turned by at most `DeltaRad` towards a way. It snaps onto one that lies within some 8
// degrees of its line, ahead or behind.
Vec3 TurnedTowards(const Vec3& direction, const Vec3& way, double DeltaRad);

// What is left of an extra speed after `life` ms.
double FadingSpeed(double BreakSpeed, double BreakTime, double life);

// In the frame that ends after `frames`. The rise and the gravity count by the frame.
struct Parabola {
  double SpeedX, SpeedY, Gravity;
};
Vec3 ParabolaStep(const Parabola& parabola, double yaw, int frames);

// From the centre of a circle. It begins ahead, and turns to the left.
Vec3 CirclePoint(double Radius, double degrees, const Heading& heading);

}  // namespace missileMotion
