#pragma once

#include <map>

#include "base/module.h"
#include "core/value.h"

// The draws that the player has made, by their kind.
class Lottery : public Module {
 public:
  Lottery();

  enum Type { COMMON = 1, EQUIP, GENE };  // rows of the table of draws

  bool IsFirstLotteryTen() const;              // the first ten draws are still ahead
  int GetLotterytenSignCount(int type) const;  // draws left to the next tenth; 0 = it is unknown
  bool HasFreeTime() const;                    // a free draw is due

  void ClearData() override { told.clear(); }

 private:
  struct Record {
    int Times = 0;
    bool isStarted = true;
    double LastTime = 0;
  };
  double FreeAt(int type) const;

  std::map<int, Record> told;
};

Lottery& lottery();
