#pragma once

#include <set>
#include <string>

#include "record/item/reward.h"

class Account;

constexpr int kSoldOut = 1301;  // the refusal, in feedback_cfg

// What it has claimed, by the kind of goal.
std::set<int>& Taken(Account& me, const std::string& what);
Table ListIds(const std::set<int>& ids);
Table ListRewards(const Rewards& rewards);
// Gives the rewards if they are due, once. Refuses otherwise.
bool Claim(Account& me, const std::string& what, int id, bool isDue, const Rewards& rewards);
// With all that adds to it: VIP to some, the energy tower to energy.
void GiveWon(Account& me, const Rewards& rewards);
void ShowRewards(Account& me, const Rewards& rewards);  // for claims whose answer shows nothing
// Of a shared stage. The frame with the stars shows them.
void ShowFinds(Account& me, const Rewards& finds, int times = 1);
void PayWinner(Account& me, const Rewards& rewards, bool isDouble = false);
