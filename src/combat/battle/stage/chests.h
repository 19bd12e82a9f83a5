#pragma once

#include <string>
#include <vector>

#include "combat/battle/stage/stageRow.h"

class clsCompBaseUI;

// What waits for a player who has done enough, once.
struct Chest {
  std::string needs;  // "5星", or "3/5星" as long as some are missing
  BonusId holds;
  bool isReached = false, isTaken = false;
  Name request, answer;  // that empty it
  std::vector<Value> fields;

  bool IsFull() const { return isReached && !isTaken; }
};

// Into the list "Chests" of a view. A chest that is yet to be filled tells what it holds.
void ShowChests(clsCompBaseUI& view, const std::vector<Chest>& chests);

// Those of a stage's chapter: one for each third of its stars, and one when all of its stages are
// won. A boss has one of his own.
std::vector<Chest> ChestsOf(const StageRow& stage);
bool HasFullChest(StageType type);  // in one of the chapters that have such stages
