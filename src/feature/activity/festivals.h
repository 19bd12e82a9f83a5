#pragma once

#include "base/module.h"
#include "feature/goals.h"

using StatesByEntry = std::map<int, GoalStates>;

// Festivals, and what there is for players who come back.
class Festivals : public Module {
 public:
  Festivals();
  bool GetIsReturner() const { return told.IsReturner == 1; }
  void ClearData() override { told = {}; }

 private:
  std::vector<Goal> FestivalGoals() const;

  struct Told {
    GoalStates festival;
    StatesByEntry returning;
    int IsReturner = 0;
  } told;
};

Festivals& festivals();
