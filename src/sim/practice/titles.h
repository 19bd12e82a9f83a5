#pragma once

#include <vector>

#include "feature/fightingCal.h"

class Caller;

// Its client is told, and it wears the last of them if it wears none. Some last for hours only.
void GrantTitles(Caller& me, const std::vector<int>& ids);
void TakeTitles(Caller& me, const std::vector<int>& ids);

// What its companions get for the title that it wears, and for whole groups.
AttributeGains GainsOfTitles(Caller& me);
