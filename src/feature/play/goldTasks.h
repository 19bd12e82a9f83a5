#pragma once

#include "feature/quest/questRow.h"

// A notice on the board of paid tasks: setting/goldtask_cfg. It is written like a quest, with one
// thing to do.
struct GoldTaskRow : QuestRow {
  static const RowTable<GoldTaskRow> kTable;

  enum Status { kOpen, kMet, kPaid };

  static constexpr int kPrizes = 3;       // that a day pays
  static constexpr double kPrice = 20;    // of other notices, in diamonds
  static constexpr int kFreeChanges = 1;  // of a day, before they cost that
};
