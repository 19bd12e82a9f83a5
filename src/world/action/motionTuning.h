#pragma once

#include "base/row/rowTable.h"

// What the constants table says of jumps, falls and parries. Speeds are units a frame.
struct MotionTuning {
  static const OneRow<MotionTuning> kTable;
  void Read(RowReader& in);

  double PHYSICAL_G = 0, PHYSICAL_F_GROUND = 0;  // speed lost in a frame
  double jumpSpeed = 0, secondJumpSpeed = 0, leapSpeed = 0;
  double flightFactor = 0, leastFlightLoss = 0, mostFlightLoss = 0;
  int parryStartFrame = 0, lastPerfectParryFrame = 0;
};
