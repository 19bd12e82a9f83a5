#include "sim/practice/ledger.h"

#include <algorithm>
#include <utility>

#include "base/timeMgr.h"
#include "feature/activity/activityRows.h"
#include "feature/activity/dealRows.h"
#include "feature/activity/schedule.h"
#include "feature/activity/sevenDayRows.h"
#include "sim/practice/clock.h"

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
Ledger::Ledger(const Account& me)
    : loginDays(DaysUpTo(PracticeServer::Today() - 1, me.Get("TotalLoginDays"_n) - 1)) {}

void Ledger::Read(RowReader& in) {
  int signMonth = 0, loginDay = 0, sevenDaysEdition = 0;
  std::set<int> signDays;
  FormerTargets targetRun;
  std::map<int, std::map<int, double>> beforeTargets;
  FIELDS(in, taken, reached, clears, deeds, signs, loginDays, returns, turns);
  FIELDS(in, signMonth, signDays, loginDay, targetRun, beforeTargets, sevenDaysEdition);
  in.IgnoreRest();
  if (signMonth) signs[signMonth].days = signDays;
  if (loginDay) {
    loginDays = DaysUpTo(loginDay, loginDays.size() + 1.0);
    const double opened = practiceServer().OpenTime();
    const int firstDay = TimeMgr().GameDay(opened);
    sevenDaysEdition = loginDay < firstDay + SevenEdition::kDays;
  }
  if (in.Here()["returns"_n].IsNothing()) {
    for (const int day : std::exchange(loginDays, {})) {
      if (IsReturn(day)) returns.insert(day);
      loginDays.insert(day);
    }
  }
  if (const int run = targetRun.ActivityID) {
    beforeTargets[run] = targetRun.before;
    taken["target " + std::to_string(run)] = taken["target"];
    taken.erase("target");
  }
  BringFormerEvents(beforeTargets, sevenDaysEdition);
}

// What was taken of an event used to be kept by its name, and its number from the second on.
void Ledger::BringFormerEvents(const std::map<int, std::map<int, double>>& before,
                               int sevenDaysEdition) {
  if (before.empty() && !sevenDaysEdition) return;
  const auto numbered = [](const std::string& kind, int number) {
    return number > 1 ? kind + " " + std::to_string(number) : kind;
  };
  struct Former {
    int page, sort;
    std::string kind;
  };
  const std::set<int> paid = taken["event"];
  std::set<std::string> kinds{"event"};
  for (const ActivityRow& activity : ActivityRow::kTable) {
    const double opened = practiceServer().OpenTime();
    const ActivityRow::Window window = activity.At(opened, opened);
    const auto known = before.find(activity.ActivityID);
    const int number = activity.ID;
    for (const auto& [page, sort, kind] :
         {Former{DealPage::kFestival, Schedule::kFestival, numbered("festival", number)},
          {DealPage::kTargets, Schedule::kTargets, "target " + std::to_string(activity.ActivityID)},
          {DealPage::kSevenGoals, Schedule::kSevenDays, "seven days"},
          {DealPage::kSevenPrizes, Schedule::kSevenDays, numbered("prize", number)},
          {DealPage::kSevenOffers, Schedule::kSevenDays, numbered("offer", number)}}) {
      if (activity.Sort != sort || !kinds.insert(kind).second) continue;  // the first time only
      const bool isSevenDays = sort == Schedule::kSevenDays;
      const bool isOwed =
          isSevenDays ? sevenDaysEdition == number : !paid.contains(activity.ActivityID);
      DealTurn turn{.ActivityID = activity.ActivityID, .end = isOwed ? window.end : 0};
      if (sort == Schedule::kTargets && known != before.end()) turn.before = known->second;
      for (const Deal& deal : DealPage::kTable.At(page).In(number)) {
        if (taken[kind].contains(deal.id)) turn.taken[deal.id] = 1;
        if (reached[kind].contains(deal.id)) turn.reached[deal.id] = 1;
      }
      const bool wasThere = !turn.taken.empty() || !turn.reached.empty() || known != before.end();
      const int since = TimeMgr().GameDay(window.begin);
      if (wasThere || (isSevenDays && isOwed)) turns[page][since] = turn;
    }
  }
  for (const std::string& kind : kinds) {
    taken.erase(kind);
    reached.erase(kind);
  }
}

void Ledger::Write(RowWriter& out) const {
  WRITE_FIELDS(out, taken, reached, clears, deeds, signs, loginDays, returns, turns);
}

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

// By what is known then: a day that a clock which is behind adds later is no earlier login.
bool Ledger::IsReturn(int day) const {
  constexpr int kLongAway = 30;
  const auto next = loginDays.lower_bound(day);
  const bool isKnown = next != loginDays.end() && *next == day;
  return !isKnown && next != loginDays.begin() && day - *std::prev(next) > kLongAway;
}

void Ledger::NoteLogin() {
  const int today = PracticeServer::Today();
  if (IsReturn(today)) returns.insert(today);
  loginDays.insert(today);
}

// Or that day had come by a clock that was ahead. Then it lasts so much longer.
double Ledger::Begin() const {
  constexpr int kMostBehind = 14;
  const int ahead = loginDays.empty() ? 0 : *loginDays.rbegin() - PracticeServer::Today();
  return ahead > 0 && ahead <= kMostBehind ? BeginOfDay(ahead) : PracticeServer::Now();
}

// Today counts, whether that has been noted yet or not.
double Ledger::ReturnTime() const {
  constexpr int kLately = 14;
  const int today = PracticeServer::Today();
  if (IsReturn(today)) return BeginOfDay();
  const auto next = returns.upper_bound(today);
  const int age = next == returns.begin() ? kLately : today - *std::prev(next);
  return age < kLately ? BeginOfDay(-age) : 0;
}
