#pragma once

#include <optional>

#include "core/vec.h"

// The mathematics of lock-on and of the battle's camera. A yaw looks along (-sin, -cos).
namespace aiming {

// The yaw that looks from one point to another; none if they stand on the same spot.
std::optional<double> YawTowards(const Vec3& from, const Vec3& to);
// The same for a camera that is shifted so far to its right, and aims through its middle.
std::optional<double> ShiftedYawTowards(const Vec3& from, const Vec3& to, double shift);
// How far a yaw has to turn either way, in degrees from 0 to 180.
double GapDegrees(double yaw, double wanted);
// How far it has to turn to the right, in radians from 0 to below a whole turn.
double TurnRight(double yaw, double wanted);

struct CameraPose {
  double distance = 0, height = 0, yaw = 0;
  friend bool operator==(const CameraPose&, const CameraPose&) = default;
};

// Step `step` of `steps` of a glide. Distance and height go on from where they are `now`, since
// others may move them meanwhile; the yaw takes the shorter way.
CameraPose GlideStep(const CameraPose& start, const CameraPose& goal, const CameraPose& now,
                     int step, int steps);

}  // namespace aiming
