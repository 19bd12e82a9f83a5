#pragma once

#include <vector>

#include "sim/practice/bag.h"

// The runes in a companion's weapon.
std::vector<const ItemStack*> RunesOf(Account& me, int companion);
std::vector<int> KindsOf(const std::vector<const ItemStack*>& runes);  // as items

// For goals. All but the level is about those in weapons.
struct RuneCounts {
  double all = 0, mostInOne = 0;
  double mostOfSuit = 0;  // different ones, in one weapon
  double essences = 0, mutated = 0;
  double bestLevel = 0;
};
RuneCounts CountRunes(Account& me);
