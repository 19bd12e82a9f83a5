#pragma once

#include <vector>

#include "base/row/rowTable.h"
#include "record/item/reward.h"

struct StageRow;

// When somebody needs help, and how that is thanked for.
struct AdventureRules {
  static const OneRow<AdventureRules> kTable;
  void Read(RowReader& in);

  const StageRow* StageAt(int level) const;  // none below the first range
  bool Has(int StageId) const;               // nothing else leads to those

  int Seconds = 0;          // that it stands open, and until the next one after it
  int Doubles = 0;          // so many of a day are thanked for twice
  int Percent = 0;          // of the quests after which it happens
  std::vector<int> Quests;  // their kinds
  std::vector<std::vector<int>> Levels;
  std::vector<Id<StageRow>> Stages;  // one for each range of levels
};

Reward ThanksOf(int companion);

const Table& OpenAdventures();  // a list of { Index, EndTime }
