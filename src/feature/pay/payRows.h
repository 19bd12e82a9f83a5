#pragma once

#include <string>

#include "base/row/rowTable.h"

// What is bought for practice money.
struct PayGoods {
  static const RowTable<PayGoods> kTable;
  void Read(RowReader& in);

  static constexpr double kGoldPerYuan = 10;  // by which VIP levels and sums count what was paid

  int id = 0;
  std::string name;
  double Yuan = 0;
  double Gold = 0;  // diamonds that it brings
};

// Practice money, in yuan.
struct PayWallet {
  static const OneRow<PayWallet> kTable;
  void Read(RowReader& in);

  double First = 0, Daily = 0, Most = 0;
};
