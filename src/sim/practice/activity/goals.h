#pragma once

#include "record/item/reward.h"
#include "sim/practice/ledger.h"

// The goals of achievements and activities: who has reached one may claim it. `what` is the kind by
// which the account keeps what it has taken.

// The statuses of a kind of goal, as clients know them.
struct StatusNumbers {
  int ready, taken;
};
constexpr StatusNumbers kUsual{1, 2};
constexpr int kOpenGoal = 0;  // of all kinds

// What was once reached can be claimed, though days in a row have broken off or a rank is lost.
std::pair<int, double> StateOf(Caller& me, const std::string& what, int id, double have,
                               double need, StatusNumbers numbers = kUsual);
bool IsReached(const Goals& goals, int id);  // also if it has been taken, which Claim tells
// Those that differ from what the client knows, which then knows them.
Goals NewsOf(Goals& known, const Goals& now);

// The kind of what has been taken of an event, apart from its other editions. The first has no
// number, as accounts have always kept it.
std::string OfEdition(const std::string& what, int edition);
// For those that are over: what can be claimed and has not been.
void TakeUnasked(Caller& me, const std::string& what, int id, const Rewards& rewards,
                 Rewards& owed);

// Something has been done that goals may count. Who has some tells its client which have moved.
struct GoalsMoved {};
