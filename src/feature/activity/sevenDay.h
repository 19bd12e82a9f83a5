#pragma once

#include <map>
#include <set>

#include "base/module.h"
#include "feature/activity/sevenDayRows.h"
#include "feature/goals.h"

// The seven-day event, and the days of logging in.
class SevenDay : public Module {
 public:
  SevenDay();

  static int GetSevenCurDay();           // of the event; 0 = there is none
  static const SevenEdition& Edition();  // the one that runs, or else the first
  bool IsGetRewardByDay(int Day) const { return told.loginDays.contains(Day); }
  bool HasLoginReward() const { return HasReward(LoginDays()); }

  void ClearData() override { told = {}; }

 private:
  void TakeLoginReward(int Day);
  void WatchLimits();
  void OfferEntrances() const;

  std::vector<GoalPage> Pages() const;
  std::vector<Goal> GoalsOf(int day) const;
  std::vector<Goal> Offers() const;
  std::vector<Goal> Prizes() const;
  std::vector<Goal> LoginDays() const;
  std::vector<Goal> Signs() const;
  double Points() const;

  struct Told {
    GoalStates goals{2, 1};
    std::set<std::pair<int, int>> bought;  // day and number
    std::set<int> prizes;                  // that are taken
    std::map<int, int> limits;             // of how many were bought, by offer
    std::set<int> loginDays;
    std::vector<int> signs;  // their statuses, by day
    bool hasSigns = false;   // has paid for them
  } told;
};

SevenDay& sevenDay();
