#pragma once

#include <set>
#include <string_view>

#include "record/item/reward.h"

class Caller;

// What it has claimed, by the kind of goal.
std::set<int>& Taken(Caller& me, std::string_view what);
Table ListIds(const std::set<int>& ids);
// Gives the rewards if they are due, once. Refuses otherwise.
bool Claim(Caller& me, std::string_view what, int id, bool isDue, const Rewards& rewards);
