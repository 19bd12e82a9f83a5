#pragma once

#include "record/item/reward.h"

// What an item is made of.
struct CompoundRow {
  static const RowTable<CompoundRow> kTable;  // by the item that comes of it
  void Read(RowReader& in);
  Rewards Materials;
};
