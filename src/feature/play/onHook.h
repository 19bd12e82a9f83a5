#pragma once

#include <string>
#include <vector>

#include "base/module.h"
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

// What the server tells of the unattended stages.
class OnHook : public Module {
 public:
  OnHook();

  struct Told {
    int Times = 0;                 // wins of today that are left
    int RefreshTimes = 0;          // how often another bonus was drawn today
    int Record = 0;                // the highest difficulty that was won
    int Diff = 0;                  // of the stage that is being played; 0 = none
    int BuffType = 0, RateId = 0;  // the bonus that was drawn; 0 = none
  };
  const Told& Get() const { return told; }
  void ClearData() override { told = {}; }

 private:
  Told told;
};

OnHook& onHook();

// From the easiest on: the place of each is its difficulty, from 1.
std::vector<const StageRow*> OnHookStages();
