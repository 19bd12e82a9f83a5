// The activities that run.

#include "sim/practice/activity/schedule.h"

#include <algorithm>

#include "base/timeMgr.h"
#include "sim/practice/ledger.h"

namespace {

void TellSchedule(Account& me) {
  Table windows;
  for (const ActivityRow& row : ActivityRow::kTable) {
    const ActivityRow::Window window = WindowOf(me, row);
    windows.Push(Table{{"ActivityID", row.ActivityID},
                       {"Sort", row.Sort},
                       {"ID", row.ID},
                       {"BeginTime", window.begin},
                       {"EndTime", window.end}});
  }
  me.Send("c_activity_control_list"_n, {windows});
}

}  // namespace

const ActivityRow* RunningActivity(Account& me, int sort, double now) {
  for (const ActivityRow& row : ActivityRow::kTable) {
    if (row.Sort != sort) continue;
    const ActivityRow::Window window = WindowOf(me, row, now);
    if (window.begin <= now && now <= window.end) return &row;
  }
  return nullptr;
}

ActivityRow::Window WindowOf(Account& me, const ActivityRow& activity, double now) {
  const bool isOwn = activity.TimeType == ActivityRow::kByReturn;
  return activity.At(now, isOwn ? me.State<Ledger>().ReturnTime() : me.server.OpenTime());
}

int FirstDayOf(Account& me, const ActivityRow& activity) {
  return TimeMgr().GameDay(WindowOf(me, activity).begin);
}

int TurnNumber(Account& me, const ActivityRow& activity) {
  if (activity.TimeType != ActivityRow::kByServerDay) return FirstDayOf(me, activity);
  return me.server.FirstDay() + WindowOf(me, activity).day - 1;
}

int PaidSince(Account& me, const ActivityRow& activity) {
  return std::min(FirstDayOf(me, activity), TurnNumber(me, activity));
}

void AnswerSchedule(PracticeServer& server) {
  server.Tells(TellSchedule);
  server.On<ClockSet>([](Account& me, const ClockSet&) { TellSchedule(me); });
}
