#pragma once

#include <algorithm>

#include "world/action/motionTuning.h"

// The vertical speed of a launched body a frame later: for the flight and for its prediction.
inline double NextFlightSpeed(double speedY) {
  const MotionTuning& tuning = *MotionTuning::kTable;
  const double loss = std::max(tuning.flightFactor * speedY * speedY, tuning.leastFlightLoss);
  return speedY - std::min(loss, tuning.mostFlightLoss);
}
