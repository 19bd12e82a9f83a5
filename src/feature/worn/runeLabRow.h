#pragma once

#include <vector>

#include "base/row/rowTable.h"
#include "core/name.h"
#include "feature/growth/fightingCal.h"

// What the rune lab of a guild can add to a fine rune: LAB of setting/item/rune_cfg.
struct RuneLabRow {
  static const RowTable<RuneLabRow> kTable;
  void Read(RowReader& in);

  AttributeGains GainsOf(double value) const;

  int id = 0;
  std::vector<::Name> Counters;
  double Least = 0, Most = 0;
  bool High = false;  // a rune has one of these, and two of the others
};

bool IsForLab(int ItemId);  // a fine rune

// What one has got, by the `ExtraInfo` of its item.
struct LabAttribute {
  const RuneLabRow* row;
  double value;
};
std::vector<LabAttribute> LabAttributesOf(const Table& ExtraInfo);
Table ExtraInfoOf(const std::vector<LabAttribute>& attributes);
// Which can turn to another kind; none before there are any.
LabAttribute* FindBase(std::vector<LabAttribute>& attributes, int pos);
// As good of that kind as the old one was of its own.
LabAttribute TurnedTo(const RuneLabRow& kind, const LabAttribute& old);
AttributeGains GainsOfLab(const std::vector<LabAttribute>& attributes);
