#pragma once

#include <vector>

#include "base/module.h"
#include "core/table.h"
#include "feature/goals.h"

// What comes back of payments: on the last day of sums, and for who has paid ahead.
class PaySums : public Module {
 public:
  PaySums();

  std::vector<GoalPage> Pages() const;  // for the welfare window

  void ClearData() override { told = {}; }

 private:
  std::vector<Goal> Rebate() const;
  std::vector<GoalPage> PagesAhead() const;
  std::vector<Goal> Returned() const;

  struct Told {
    struct {
      int LeftStatus = 0, Status = 0;
      Table Info;  // the two rewards
    } rebate;
    struct {
      double ReMoney = 0;
      int Status = 0;
      double rate = 0, from = 0;  // the part that comes back, and when
    } ahead;
  } told;
};

PaySums& paySums();
