#pragma once

#include <set>

#include "base/module.h"
#include "feature/goals.h"

struct SignTotalRow;

// Signing in, targets, and the pages of the others in their window.
class Welfare : public Module {
 public:
  Welfare();

  void ClearData() override { told = {}; }

 private:
  void TakeSignReward(int RewardNum);
  std::vector<GoalPage> Pages() const;
  std::vector<Goal> SignDays() const;
  Goal Sharing(const SignTotalRow& share) const;
  Goal TipsPacket() const;
  std::vector<Goal> Targets() const;

  struct Told {
    std::set<int> SignDays;  // of the month
    int SignSum = 0;         // rewards taken in the month
    int ReplenishSign = 0;   // missed days that can still be signed for
    std::set<int> SharedDays;
    Value TipsPacket;        // 1 = taken; nothing until it is due
    int TotalRewardDay = 0;  // the most of them for which all together has been paid
    GoalStates targets;
  } told;
};

Welfare& welfare();
