#pragma once

#include "base/row/rowTable.h"

// What companions can wear for its looks alone.
bool CanWearFashion(int companion, int ItemId);

// Cloth that the fashion house sells, by its item.
struct FashionClothRow {
  static const RowTable<FashionClothRow> kTable;
  void Read(RowReader& in);

  static constexpr int kTokens = 1016, kMostAtOnce = 99;
  // Among what is cheaper, the house itself: all that it sells.
  static constexpr int kHouse = 12;
  int id = 0;
  double Price = 0;  // of one piece
};
