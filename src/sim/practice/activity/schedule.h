#pragma once

#include "feature/activity/activityRows.h"
#include "sim/practiceServer.h"

// Of that kind, or none.
const ActivityRow* RunningActivity(Account& me, int sort, double now = PracticeServer::Now());
ActivityRow::Window WindowOf(Account& me, const ActivityRow& activity,
                             double now = PracticeServer::Now());
int FirstDayOf(Account& me, const ActivityRow& activity);  // the number of a game day
// Tells this time of it from others. With a clock that is behind, a server opens anew and all comes
// once more: that is the same time. So it is in another time zone, where the dates are others.
int TurnNumber(Account& me, const ActivityRow& activity);
// The first day whose purchases count for it, by whichever clock they were made.
int PaidSince(Account& me, const ActivityRow& activity);
