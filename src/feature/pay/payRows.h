#pragma once

#include <string>

#include "base/row/rowTable.h"

// What is bought for practice money.
struct PayGoods {
  static const RowTable<PayGoods> kTable;
  void Read(RowReader& in);

  enum Id { kFirstCard = 5, kFund = 8, kSevenSigns = 9 };
  static constexpr double kGoldPerYuan = 10;  // by which VIP levels and sums count what was paid

  int id = 0;
  std::string name;
  double Yuan = 0;
  double Gold = 0;    // diamonds that it brings
  bool Once = false;  // for good, or in each turn of an activity
  int Sort = 0;       // of that
};

// Practice money, in yuan.
struct PayWallet {
  static const OneRow<PayWallet> kTable;
  void Read(RowReader& in);

  double First = 0, Daily = 0, Most = 0;
};
