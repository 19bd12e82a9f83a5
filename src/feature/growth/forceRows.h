#pragma once

#include <set>

#include "feature/growth/fightingCal.h"
#include "feature/growth/growthStep.h"

// A step of the force. Its id is that of its line times 100, and its place there.
struct ForceRow {
  static const RowTable<ForceRow> kTable;
  void Read(RowReader& in);

  static constexpr int kLines = 3, kSteps = 5;
  static constexpr int IdOf(int line, int place) { return 100 * line + place; }
  int Place() const { return id % 100; }

  GrowthStep ToOpen(const std::set<int>& open) const;  // with so many open already

  int id = 0;
  Reward Price;
  AttributeGains Gains;
};
