/*
 * Reads what a guild can build and prices each level, level 1 by the first entry of Prices.
 */
#include "feature/guild/buildingRow.h"

#include "base/row/rowReader.h"

const RowTable<GuildBuildingRow> GuildBuildingRow::kTable("setting/guild_cfg", "BUILD");

void GuildBuildingRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Name, Text, Prices);
}

int GuildBuildingRow::PriceOf(int level) const {
  return level >= 1 && std::cmp_less_equal(level, Prices.size()) ? Prices[level - 1] : 0;
}
