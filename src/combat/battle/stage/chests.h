#pragma once

#include <string>
#include <vector>

#include "combat/battle/stage/stageRow.h"

// What a chapter brings beside its fights: a chest for each third of its stars, and one when all of
// its stages are won. A boss has one of his own.
struct StageChest {
  std::string needs;  // "5星"
  BonusId holds;
  bool isReached = false, isTaken = false;
  Name request, answer;  // that empty it
  std::vector<Value> fields;

  bool IsFull() const { return isReached && !isTaken; }
};

std::vector<StageChest> ChestsOf(const StageRow& stage);  // of its chapter, and its own
bool HasFullChest(StageType type);  // in one of the chapters that have such stages
