// The activities that run, and what is left of those that are over.

#include "sim/practice/activity/schedule.h"

#include "base/const.h"
#include "base/timeMgr.h"
#include "feature/activity/activityRows.h"
#include "sim/practice/mail.h"
#include "sim/practice/rewards.h"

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
    const ActivityRow::Window window = row.At(now, me.server.OpenTime());
    if (row.Sort == sort && window.begin <= now && now <= window.end) return &row;
  }
  return nullptr;
}

int FirstDayOf(const Caller& me, const ActivityRow& activity) {
  const double begin = activity.At(PracticeServer::Now(), me.server.OpenTime()).begin;
  return TimeMgr().GetRelaDayNo(begin, Const::DAILY_HOUR);
}

void PayForPast(Caller& me, int sort, Rewards (*owed)(Caller& me, const ActivityRow& activity)) {
  const double now = PracticeServer::Now();
  std::set<int>& paid = Taken(me, "event");
  for (const ActivityRow& activity : ActivityRow::kTable) {
    if (activity.Sort != sort) continue;
    if (activity.At(now, me.server.OpenTime()).end >= now) {
      paid.erase(activity.ActivityID);  // a clock may have been wrong
    } else if (paid.insert(activity.ActivityID).second) {
      SendRewards(me, "OPEN_SERVER_REWARD"_n, activity.name, owed(me, activity));
    }
  }
}

void AnswerSchedule(PracticeServer& server) {
  server.Tells(TellSchedule);
  server.On<ClockSet>([](Caller& me, const ClockSet&) { TellSchedule(me); });
}
