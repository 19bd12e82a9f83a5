#pragma once

#include <vector>

#include "base/row/rowTable.h"

// The boxes for so many duels: of setting/battlefield_cfg.
struct DuelBoxes {
  static const OneRow<DuelBoxes> kTable;
  void Read(RowReader& in);

  enum Mode { kDay = 1, kWeek };
  struct Box {
    int rule = 0, duels = 0;  // what it holds, and what it needs
  };
  const std::vector<Box>& Of(int mode) const { return mode == kDay ? day : week; }

  std::vector<Box> day, week;
};
