#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/row/rowTable.h"
#include "feature/growth/growthStep.h"

// What the plant makes of money and materials: setting/item/forge_cfg.
struct Forge {
  static const OneRow<Forge> kTable;
  void Read(RowReader& in);

  struct Recipe {
    void Read(RowReader& in);

    std::string Desc;
    Id<ItemRow> ItemId;
    GrowthStep step;  // the money first
  };
  // The recipes for a kind of gun.
  struct Page {
    void Read(RowReader& in);

    std::string label;
    std::vector<int> recipes;  // in the order in which they are shown
  };
  std::vector<Page> pages;
  std::map<int, Recipe> recipes;
};
