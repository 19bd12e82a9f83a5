#pragma once

#include <map>
#include <set>
#include <vector>

#include "base/module.h"
#include "feature/goals.h"

// What is bought once and pays for a long time: month cards and the growth fund. The more people
// have that, the more it brings to everybody.
class Cards : public Module {
 public:
  Cards();

  // The month cards that pay today and have not been asked for it yet.
  std::vector<int> GetDueCards() const;
  std::vector<GoalPage> Pages() const;
  void SeeFund();  // whoever has seen that it is for sale needs no badge for it

  void ClearData() override { told = {}; }

 private:
  std::vector<Goal> MonthCards() const;
  std::vector<Goal> Fund() const;
  std::vector<Goal> OfAllBuyers() const;

  struct Card {
    double BuyTime = 0;
    int Times = 1;      // that it was bought
    int takenDay = -1;  // the game day of the last claim
  };
  int DaysLeft(int id, const Card& card) const;  // with today; of an endless one always some

  struct Told {
    std::map<int, Card> cards;
    bool hasFund = false;
    std::set<int> levels, counts;  // rewards that are taken
    int buyers = 0;                // of the fund
  } told;
};

Cards& cards();
