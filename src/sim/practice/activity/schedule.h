#pragma once

#include "sim/practiceServer.h"

struct ActivityRow;

// Of that kind, or none.
const ActivityRow* RunningActivity(Caller& me, int sort, double now = PracticeServer::Now());
int FirstDayOf(const Caller& me, const ActivityRow& activity);  // the number of a game day
