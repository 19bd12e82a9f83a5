#pragma once

#include "base/module.h"
#include "feature/goals.h"

class Festivals : public Module {
 public:
  Festivals();
  void ClearData() override { told = {}; }

 private:
  std::vector<Goal> FestivalGoals() const;

  struct Told {
    GoalStates festival;
  } told;
};

Festivals& festivals();
