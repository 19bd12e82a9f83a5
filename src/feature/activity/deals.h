#pragma once

#include <map>
#include <vector>

#include "base/module.h"
#include "feature/activity/dealRows.h"
#include "feature/goals.h"

// The pages of deals that have no feature of their own.
class Deals : public Module {
 public:
  Deals();

  std::vector<GoalPage> PagesOf(Name view) const;  // those that there are now
  static std::vector<Name> News(
      std::vector<Name> others = {});                // of which a window with such hears
  std::vector<Goal> GoalsOf(DealPage::Id id) const;  // nothing while it is not there

  void ClearData() override { told.clear(); }

 private:
  struct State {
    int Status = 0, Times = 0;
    double Have = 0;
  };
  struct Page {
    Value offers;  // if the server tells them
    std::map<int, State> states;
    double count = 0;  // for all of them
  };
  void Keep(int page, const Table& states);

  std::map<int, Page> told;
};

Deals& deals();
