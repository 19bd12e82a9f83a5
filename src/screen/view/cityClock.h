#pragma once

#include "base/timeMgr.h"

// What the clock asks: the scenes, the notices and the gate of features answer.
class CityClock : public ClockCity {
 public:
  CityClock();

  bool IsAway() const override;
  bool IsFuncOpen(int id) const override;
  bool IsLoginActivityOpen(int id) const override;
  bool HasNotice(Name key) const override;
  void AddNotice(Name key, double endTime) override;
  void RemoveNotice(Name key) override;
};
