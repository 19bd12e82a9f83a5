#pragma once

#include <string>
#include <vector>

#include "base/module.h"
#include "feature/goals.h"

// What there is for players who come back after a long time, and for those who invite them.
class Returning : public Module {
 public:
  Returning();
  bool GetIsReturner() const { return told.IsReturner == 1; }
  void ClearData() override { told = {}; }

 private:
  std::vector<GoalPage> Pages() const;
  Goal GoldBack() const;
  void ShowInvitation(clsCompBaseUI& view) const;

  struct Told {
    int IsReturner = 0;
    double ReturnTime = 0;
    std::string InviteKey;  // his own code, for others to enter
    double ReturnGold = 0;
    double Points = 0;
    int HasEntered = 0;  // somebody's code
  } told;
};

Returning& returning();
