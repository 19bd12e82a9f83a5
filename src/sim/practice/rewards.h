#pragma once

#include "record/item/reward.h"

class Caller;

void ShowRewards(Caller& me, const Rewards& rewards);  // for what nothing else shows
