#include "combat/battle/aiming.h"

#include <cmath>
#include <numbers>

#include "core/math.h"

namespace aiming {

std::optional<double> YawTowards(const Vec3& from, const Vec3& to) {
  return ShiftedYawTowards(from, to, 0);
}

std::optional<double> ShiftedYawTowards(const Vec3& from, const Vec3& to, double shift) {
  const double dx = to.x - from.x, dz = to.z - from.z;
  if (dx == 0 && dz == 0) return {};
  const double bearing = std::atan2(dx, dz) - std::atan(shift / std::hypot(dx, dz));
  return math::clampRad(bearing - std::numbers::pi);
}

double GapDegrees(double yaw, double wanted) {
  return std::abs(math::RelativeRad(yaw, wanted)) / math::Radians(1);
}

double TurnRight(double yaw, double wanted) {
  const double turn = math::RelativeRad(yaw, wanted);
  return turn < 0 ? turn + 2 * std::numbers::pi : turn;
}

CameraPose GlideStep(const CameraPose& start, const CameraPose& goal, const CameraPose& now,
                     int step, int steps) {
  if (step >= steps) return goal;
  const auto approach = [&](double CameraPose::*value) {
    const double stride = (goal.*value - start.*value) / steps;
    return std::abs(goal.*value - now.*value) < std::abs(stride) ? goal.*value
                                                                 : now.*value + stride;
  };
  return {approach(&CameraPose::distance), approach(&CameraPose::height),
          math::clampRad(start.yaw + math::RelativeRad(start.yaw, goal.yaw) * step / steps)};
}

}  // namespace aiming
