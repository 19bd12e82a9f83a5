#pragma once

#include <string>

#include "base/row/rowTable.h"
#include "record/item/reward.h"

// What a member of a guild can donate, and what that brings: DONATE of setting/guild_cfg.
struct DonationRow {
  static const RowTable<DonationRow> kTable;
  void Read(RowReader& in);

  static constexpr int kTimes = 3;  // a day, of whichever kind

  int id = 0;
  std::string Name;
  Reward Price, Gives;
};
