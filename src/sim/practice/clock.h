#pragma once

#include <algorithm>

#include "sim/practiceServer.h"

// The clock may be wrong, or may have been when a time was kept.

// What has happened cannot lie ahead. For this look it counts as now: the clock may be right again
// tomorrow.
inline double Happened(double time) { return std::min(time, PracticeServer::Now()); }

// What comes after so many seconds comes then at the latest. That is kept, or it would move on with
// the clock. Without a length it has happened already.
inline double& ComesWithin(double& time, double length = 0) {
  return time = std::min(time, PracticeServer::Now() + length);
}
