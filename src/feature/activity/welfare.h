#pragma once

#include <map>
#include <set>

#include "base/module.h"
#include "feature/goals.h"

// Signing in, targets, and what recharging brings.
class Welfare : public Module {
 public:
  Welfare();

  // The month cards that pay today and have not been asked for it yet.
  std::vector<int> GetDueCards() const;

  void ClearData() override { told = {}; }

 private:
  void TakeSignReward(int RewardNum);
  std::vector<GoalPage> Pages() const;
  std::vector<Goal> SignDays() const;
  std::vector<Goal> Targets() const;

  struct Card {
    double BuyTime = 0;
    int Times = 1;      // that it was bought
    int takenDay = -1;  // the game day of the last claim
  };
  struct Told {
    std::set<int> SignDays;  // of the month
    int SignSum = 0;         // rewards taken in the month
    int TotalRewardDay = 0;  // the most of them for which all together has been paid
    GoalStates targets;
    std::map<int, Card> cards;
  } told;
};

Welfare& welfare();
