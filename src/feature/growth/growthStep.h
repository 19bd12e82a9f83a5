#pragma once

#include <string>
#include <utility>

#include "record/item/reward.h"

// What it takes to raise something by one step. The rows of each kind tell it; windows show it, and
// the server takes it.
struct GrowthStep {
  Rewards price = {};
  std::string barrier = {};  // why it can't be raised yet, whatever one has; empty if it can be
  bool isDone = false;       // there is no further step

  static GrowthStep Done(std::string words) { return {{}, std::move(words), true}; }
};
