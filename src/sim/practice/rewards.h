#pragma once

#include "record/item/reward.h"

class Caller;

double StarsOf(Caller& me);  // all that it has in the stages
void ShowRewards(Caller& me, const Rewards& rewards);  // for what nothing else shows
