#pragma once

#include <string>
#include <utility>

#include "record/item/reward.h"
#include "record/sheetRows.h"

// A companion who introduces himself. The order is that of the ids.
struct IntroductionRow {
  static const RowTable<IntroductionRow> kTable;
  void Read(RowReader& in);

  int id = 0;
  Id<MercenarySheetRow> Mercenary;
  Name View, Icon;                 // his window, and the picture that leads there
  int Flash = 0, ReadyFlash = 0;   // over that, if any
  std::string Text, Task;          // what he says, and what he asks for
  double Need = 1;                 // so much of it
  std::pair<Name, Value> Measure;  // as the server measures it
  ::Rewards Rewards;
};
