#include "feature/activity/schedule.h"

#include <cmath>

#include "base/client.h"
#include "base/const.h"
#include "base/messages.h"
#include "base/timeMgr.h"
#include "feature/goals.h"
#include "host/host.h"

namespace {

// The beginning of a game day of a server, of which the first is 1.
double StartOfDay(int day, double opened = TimeMgr().GetOpenSerTime()) {
  std::tm date = host().time.Local(static_cast<std::int64_t>(opened));
  date.tm_mday += day - 1;
  date.tm_hour = Const::DAILY_HOUR;
  date.tm_min = date.tm_sec = 0;
  return static_cast<double>(host().time.FromLocal(date));
}

}  // namespace

Schedule& schedule() { return Client::Current().Get<Schedule>(); }

void AddSchedule(Client& client) { client.Add<Schedule>(); }

Schedule::Schedule() {
  Client::Current().Provide<ActivityService>(*this);
  KEEP(c_activity_control_list, told);
}

Schedule::Activity::Activity(const Value& told)
    : Sort(told["Sort"_n].Int()),
      ID(told["ID"_n].Int()),
      BeginTime(told["BeginTime"_n].Number()),
      EndTime(told["EndTime"_n].Number()) {}

bool Schedule::Activity::IsRunning() const {
  const double now = TimeMgr().GetTime();
  return BeginTime <= now && now <= EndTime;
}

const Schedule::Activity* Schedule::GetActivityDataBySort(int Sort) const {
  const Activity* next = nullptr;
  for (const Activity& one : told) {
    if (one.Sort == Sort && one.IsRunning()) return &one;
    if (one.Sort != Sort || one.EndTime < TimeMgr().GetTime()) continue;
    if (!next || one.BeginTime < next->BeginTime) next = &one;
  }
  return next;
}

bool Schedule::IsCheckActivityStatusById(int Sort, int ID) const {
  for (const Activity& one : told) {
    if (one.Sort == Sort && (!ID || one.ID == ID) && one.IsRunning()) return true;
  }
  return false;
}

std::string Schedule::TimeLeft(int Sort) const {
  const Activity* const activity = GetActivityDataBySort(Sort);
  return activity && activity->IsRunning() ? "剩余" + WaitUntil(activity->EndTime) : "";
}

bool Schedule::IsBetweenDays(int first, int last) {
  const double now = TimeMgr().GetTime();
  return StartOfDay(first) < now && (!last || now < StartOfDay(last));
}

bool Schedule::IsCheckFightingRankOpen() const { return IsBetweenDays(2, kFightingRankEnds); }

double Schedule::FightingRankEnd(double opened) { return StartOfDay(kFightingRankEnds, opened); }

std::tm DateOfGameDay(double time) {
  const double begin = std::floor(time - Const::DAILY_HOUR * 3600);
  return host().time.Local(static_cast<std::int64_t>(begin));
}
