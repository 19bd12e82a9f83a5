#include "sim/practice/ledger.h"

#include <algorithm>
#include <utility>

#include "base/const.h"
#include "base/timeMgr.h"
#include "feature/activity/sevenDayRows.h"
#include "sim/practiceServer.h"

namespace {

std::set<int> DaysUpTo(int last, double count) {
  std::set<int> days;
  for (; count >= 1 && last > 0; --count) days.insert(last--);
  return days;
}

// As accounts kept the one run of targets that they knew.
struct FormerTargets {
  LASTS(FormerTargets, ActivityID, before)
  int ActivityID = 0;
  std::map<int, double> before;
};

}  // namespace

// The days before this one have come one after the other.
Ledger::Ledger(const Caller& me)
    : loginDays(DaysUpTo(PracticeServer::Today() - 1, me.Get("TotalLoginDays"_n) - 1)) {}

void Ledger::Read(RowReader& in) {
  int signMonth = 0, loginDay = 0;
  std::set<int> signDays;
  FormerTargets targetRun;
  FIELDS(in, taken, reached, clears, deeds, signs, loginDays, beforeTargets, sevenDaysEdition);
  FIELDS(in, signMonth, signDays, loginDay, targetRun);
  in.IgnoreRest();
  if (signMonth) signs[signMonth].days = signDays;
  if (loginDay) {
    loginDays = DaysUpTo(loginDay, loginDays.size() + 1.0);
    const double opened = practiceServer().OpenTime();
    const int firstDay = TimeMgr().GetRelaDayNo(opened, Const::DAILY_HOUR);
    sevenDaysEdition = loginDay < firstDay + SevenEdition::kDays;
  }
  if (const int run = targetRun.ActivityID) {
    beforeTargets[run] = targetRun.before;
    taken[TargetsTaken(run)] = taken["target"];
    taken.erase("target");
  }
}

void Ledger::Write(RowWriter& out) const {
  WRITE_FIELDS(out, taken, reached, clears, deeds, signs, loginDays, beforeTargets,
               sevenDaysEdition);
}

std::string Ledger::TargetsTaken(int ActivityID) { return "target " + std::to_string(ActivityID); }

int Ledger::LastLogin() const {
  const auto next = loginDays.upper_bound(PracticeServer::Today());
  return next == loginDays.begin() ? 0 : *std::prev(next);
}

int Ledger::DaysInARow(int last, int since) const {
  int days = 0;
  while (last - days >= since && loginDays.contains(last - days)) ++days;
  return days;
}

int Ledger::MostDaysInARow() const {
  int most = 0;
  for (const int day : loginDays) {
    if (!loginDays.contains(day + 1)) most = std::max(most, DaysInARow(day));
  }
  return most;
}

int Ledger::TimesAwayFor(int days) const {
  int times = 0, last = loginDays.empty() ? 0 : *loginDays.begin();
  for (const int day : loginDays) times += day - std::exchange(last, day) > days;
  return times;
}
