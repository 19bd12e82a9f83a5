#pragma once

#include "base/module.h"
#include "feature/goals.h"
#include "feature/growth/introductionRows.h"

class clsCompBaseUI;

// Companions who introduce themselves to the player, each in a window of his own.
class Introductions : public Module {
 public:
  Introductions();

  const IntroductionRow* Current() const;          // whose gift is the next to be fetched, or none
  const IntroductionRow* Of(int companion) const;  // if that one's has not been fetched
  GoalStates::Entry StateOf(const IntroductionRow& row) const { return m_States.Get(row.id); }
  void ShowCurrent() const;  // when the city is free

  void ClearData() override { m_States.Clear(); }

 private:
  void Fill(clsCompBaseUI& view, const IntroductionRow& row) const;

  GoalStates m_States;
};

Introductions& introductions();
