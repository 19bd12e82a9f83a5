#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "record/item/reward.h"
#include "record/sheetRows.h"

// Companions who go well together.
struct SquadRow {
  static const RowTable<SquadRow> kTable;
  void Read(RowReader& in);

  template <class IsThere>
  bool IsWhole(const IsThere& isThere) const {
    return std::ranges::all_of(MercenaryIds, [&](const Id<MercenarySheetRow>& companion) {
      return static_cast<bool>(isThere(companion.Int()));
    });
  }

  int id = 0;
  std::string name, Desc;
  std::vector<Id<MercenarySheetRow>> MercenaryIds;  // the first leads
  ::Rewards Rewards;                                // for who has all of them, once
};
