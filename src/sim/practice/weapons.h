#pragma once

#include <vector>

#include "sim/practice/bag.h"

// The runes in a companion's weapon.
std::vector<const ItemStack*> RunesOf(Caller& me, int companion);
std::vector<int> KindsOf(const std::vector<const ItemStack*>& runes);  // as items
