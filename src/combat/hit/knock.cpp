#include "combat/hit/knock.h"

#include <algorithm>
#include <cmath>

#include "base/const.h"
#include "core/math.h"
#include "world/action/flight.h"

namespace knock {

int Frames(double ms) {
  constexpr double kLongest = 1e6;  // the server may say anything
  return ms > 0 ? static_cast<int>(std::min(std::ceil(ms / Const::FPS_UTIME), kLongest)) : 0;
}

double Direction(const HitInfo& hit, double attackerYaw, const Vec3& target) {
  return hit.AtkRound && hit.AtkBoxPos ? math::Point2Rotation(*hit.AtkBoxPos, target)
                                       : attackerYaw + Const::PI;
}

Fit FitStiff(double hurtTime, double returnTime, double Stiff, double hitStop) {
  constexpr double kFastest = 3;
  const double both = hurtTime + returnTime;
  if (both <= Stiff) return {.stiff = std::max(hitStop, 0.0) + Stiff - returnTime};
  return {.speed = Stiff > 0 ? std::min(both / Stiff, kFastest) : kFastest};
}

int FlightFrames(double height, double speedUp) {
  constexpr int kMostFlightFrames = 300;
  int frames = 1;
  for (height += speedUp; height > 0 && frames < kMostFlightFrames; ++frames) {
    speedUp = NextFlightSpeed(speedUp);
    height += speedUp;
  }
  return frames;
}

}  // namespace knock
