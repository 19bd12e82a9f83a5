#pragma once

#include <algorithm>

#include "sim/practice/clock.h"

// What comes back by itself, a point each `period` of seconds, as long as there are fewer than
// `most`. `next` is the time of the next one; it begins as 0, and somebody keeps it. To be called
// before any are spent, too, or the time for which there were enough would count.
inline void Regain(Account& me, Name attribute, double& next, double period, double most) {
  period = std::max(period, 1.0);
  const double now = PracticeServer::Now();
  next = next == 0 ? now + period : ComesWithin(next, period);
  double points = me.Get(attribute);
  for (; next <= now; next += period) points += points < most;
  me.Set(attribute, points);
}
