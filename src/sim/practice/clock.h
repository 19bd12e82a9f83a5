#pragma once

#include <algorithm>

#include "base/const.h"
#include "feature/activity/schedule.h"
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

// Of this game day, or of one so many days later.
inline double BeginOfDay(int later = 0) {
  std::tm day = DateOfGameDay(PracticeServer::Now());
  day.tm_mday += later;
  day.tm_hour = Const::DAILY_HOUR;
  day.tm_min = day.tm_sec = 0;
  return static_cast<double>(host().time.FromLocal(day));
}
