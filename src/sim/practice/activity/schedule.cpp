// The activities that run.

#include "sim/practice/activity/schedule.h"

#include "base/const.h"
#include "base/timeMgr.h"
#include "feature/activity/activityRows.h"

namespace {

void TellSchedule(Caller& me) {
  Table windows;
  for (const ActivityRow& row : ActivityRow::kTable) {
    const auto window = row.At(PracticeServer::Now(), me.server.OpenTime());
    windows.Push(Table{{"ActivityID", row.ActivityID},
                       {"Sort", row.Sort},
                       {"ID", row.ID},
                       {"BeginTime", window.begin},
                       {"EndTime", window.end}});
  }
  me.Send("c_activity_control_list"_n, {windows});
}

}  // namespace

const ActivityRow* RunningActivity(Caller& me, int sort, double now) {
  for (const ActivityRow& row : ActivityRow::kTable) {
    if (row.Sort != sort) continue;
    const ActivityRow::Window window = row.At(now, me.server.OpenTime());
    if (window.begin <= now && now <= window.end) return &row;
  }
  return nullptr;
}

int FirstDayOf(const Caller& me, const ActivityRow& activity) {
  const double begin = activity.At(PracticeServer::Now(), me.server.OpenTime()).begin;
  return TimeMgr().GetRelaDayNo(begin, Const::DAILY_HOUR);
}

void AnswerSchedule(PracticeServer& server) {
  server.Tells(TellSchedule);
  server.On<ClockSet>([](Caller& me, const ClockSet&) { TellSchedule(me); });
}
