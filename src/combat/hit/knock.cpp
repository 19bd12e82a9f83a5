/*
 * Pure calculations for knocks: durations in frames, the direction of a push, how the stagger
 * clips fit the stiff time, and the length of a flight.
 */
#include "combat/hit/knock.h"

#include <algorithm>
#include <cmath>

#include "base/const.h"
#include "core/math.h"
#include "world/action/flight.h"
#include "world/object/ground.h"

namespace knock {

int Frames(double ms) {
  constexpr double kLongest = 1e6;  // the server may say anything
  // The limit is applied before the cast, as a double too large for an int has no defined result.
  return ms > 0 ? static_cast<int>(std::min(std::ceil(ms / Const::FPS_UTIME), kLongest)) : 0;
}

std::optional<Vec3> Centre(const HitInfo& hit, const Vec3& attacker, const Vec3& target) {
  constexpr double kSamePlace = 1;
  if (!hit.AtkRound || !hit.AtkBoxPos) return {};
  return GroundDistance(*hit.AtkBoxPos, target) > kSamePlace ? *hit.AtkBoxPos : attacker;
}

double Direction(const HitInfo& hit, const Vec3& attacker, double attackerYaw, const Vec3& target) {
  const std::optional<Vec3> centre = Centre(hit, attacker, target);
  return centre ? math::Point2Rotation(*centre, target) : attackerYaw + Const::PI;
}

Fit FitStiff(double hurtTime, double returnTime, double Stiff, double hitStop) {
  constexpr double kFastest = 3;
  const double both = hurtTime + returnTime;
  // With clips of 300 and 200 ms and a hitStop of 50, a Stiff of 800 gives 50 + 800 - 200 = 650 at
  // speed 1. A Stiff of 250 gives speed 500 / 250 = 2, and one of 100 would need 5 but gets 3.
  if (both <= Stiff) return {.stiff = std::max(hitStop, 0.0) + Stiff - returnTime};
  return {.speed = Stiff > 0 ? std::min(both / Stiff, kFastest) : kFastest};
}

int FlightFrames(double height, double speedUp) {
  constexpr int kMostFlightFrames = 300;
  int frames = 1;
  // The first frame uses the given speed unchanged, so the result is at least 1: height 5 with
  // speed -5 is down at once. The cap ends the loop for a body that does not come down.
  for (height += speedUp; height > 0 && frames < kMostFlightFrames; ++frames) {
    speedUp = NextFlightSpeed(speedUp);
    height += speedUp;
  }
  return frames;
}

}  // namespace knock
