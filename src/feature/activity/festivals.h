#pragma once

#include "base/module.h"
#include "feature/goals.h"

using StatesByEntry = std::map<int, GoalStates>;

// Festivals, and what there is for merged servers.
class Festivals : public Module {
 public:
  Festivals();
  void ClearData() override { told = {}; }

 private:
  std::vector<Goal> FestivalGoals() const;

  struct Told {
    GoalStates festival;
    StatesByEntry merged;
  } told;
};

Festivals& festivals();
