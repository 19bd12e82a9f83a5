#pragma once

#include "feature/activity/activityRows.h"
#include "sim/practiceServer.h"

// Of that kind, or none.
const ActivityRow* RunningActivity(Caller& me, int sort, double now = PracticeServer::Now());
ActivityRow::Window WindowOf(Caller& me, const ActivityRow& activity,
                             double now = PracticeServer::Now());
int FirstDayOf(Caller& me, const ActivityRow& activity);  // the number of a game day
