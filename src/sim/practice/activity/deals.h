#pragma once

#include <map>
#include <optional>

#include "feature/activity/dealRows.h"

class Account;

// What accounts take of the pages of deals. What was ready when an activity ends comes by mail.

struct DealState {
  auto operator<=>(const DealState&) const = default;
  int status = 0;  // as goals.h has them
  double have = 0;
  int times = 0;  // that it was taken in this turn
};
using DealStates = std::map<int, DealState>;  // by the deal's id

struct DealTaken {
  DealPage::Id page;
};

// Of the turn that runs: nothing while its activity does not. What is reached now stays so.
DealStates DealsOf(Account& me, DealPage::Id page);
DealStates NewsOfDeals(Account& me, DealPage::Id page);  // since this was last asked
Rewards GivesOf(Account& me, DealPage::Id page, int deal);
int TimesTaken(Account& me, DealPage::Id page, int deal);  // in the turn that runs
// Takes the price, or so many tenths of it, and gives what it brings. None if the request has been
// refused.
std::optional<Rewards> TakeDeal(Account& me, DealPage::Id page, int deal, int times = 1,
                                int tenths = kFullPrice);
