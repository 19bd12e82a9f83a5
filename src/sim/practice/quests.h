#pragma once

#include <string_view>

#include "feature/quest/questRow.h"

class Account;

// Something has been done that quests and goals may ask for: "通关" stage 98, once.
void CountForQuests(Account& me, std::string_view condition, int id = 0, int count = 1);
// Any stage will do, unless it has to be one of another way to play.
bool IsMetBy(const QuestRow::Target& target, std::string_view condition, int id);
int CountFinishedQuests(Account& me);        // of the main chain
bool HasFinishedQuest(Account& me, int id);  // likewise

struct QuestDone {
  int id;
};

struct DayChestEmptied {
  bool isLast;  // which a whole day's liveness opens
};
