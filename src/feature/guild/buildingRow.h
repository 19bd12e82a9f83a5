#pragma once

#include <string>
#include <vector>

#include "base/row/rowTable.h"

// What a guild can build: BUILD of setting/guild_cfg.
struct GuildBuildingRow {
  static const RowTable<GuildBuildingRow> kTable;
  void Read(RowReader& in);

  enum { kHall = 1, kWishTree, kRuneLab };  // the hall's level is that of the guild
  static constexpr double kSeconds = 3600;  // that the work on a level takes

  int PriceOf(int level) const;  // from the guild's fund; 0 = there is no such level

  int id = 0;
  std::string Name, Text;
  std::vector<int> Prices;
};
