#pragma once

#include <string>
#include <vector>

#include "base/row/rowTable.h"

struct StageRow;

// A kind of bonus that a day's unattended stages can have, with its rates from the lowest on.
struct OnHookRow {
  static const RowTable<OnHookRow> kTable;
  void Read(RowReader& in);

  enum Kind { kExp = 1, kMoney, kDrops };
  struct Rate {
    void Read(RowReader& in);

    std::string AddDesc;
    int Percent = 0;
  };
  std::vector<Rate> RateInfo;

  static const Rate* Find(int kind, int rate);  // both from 1
  // What the drawn one adds to something, in percent.
  static int PercentFor(Kind what, int kind, int rate);

  static constexpr double kPrice = 20;  // of another kind or a higher rate, in diamonds
};

// From the easiest on: the place of each is its difficulty, from 1.
std::vector<const StageRow*> OnHookStages();
