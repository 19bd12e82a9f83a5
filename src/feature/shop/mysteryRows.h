#pragma once

#include <vector>

#include "record/item/reward.h"

// What the mystery shop sells, by its version.
struct MysteryVersion {
  static const RowTable<MysteryVersion> kTable;
  void Read(RowReader& in);

  struct Offer {
    void Read(RowReader& in);
    Reward Item;
    double Price = 0;  // in diamonds
  };
  int MainSceneFlashId = 0;  // on its button
  std::vector<Offer> Goods;
};

// What is left of the price, in tenths, and how many of a hundred draw it.
struct MysteryDiscounts {
  static const OneRow<MysteryDiscounts> kTable;
  void Read(RowReader& in);

  int At(int luck) const;  // from 1 to 100

  std::vector<std::pair<int, int>> chances;
};
