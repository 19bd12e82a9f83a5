#pragma once

#include "base/module.h"
#include "feature/goals.h"

// The player's long-term goals, as far as the server has told them.
class Achievements : public Module {
 public:
  Achievements();
  void ClearData() override { told.Clear(); }

 private:
  std::vector<GoalPage> Pages() const;
  std::vector<Goal> ListOf(int kind) const;

  GoalStates told;
};
