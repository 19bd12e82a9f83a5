#pragma once

#include <map>
#include <vector>

#include "base/row/rowTable.h"
#include "feature/growth/fightingCal.h"
#include "feature/growth/growthStep.h"

struct BuffRow;

// The machine (神机) of the factory, which helps the captain in fights. Clients and the server read
// the same rows.
struct MachineRules {
  static const OneRow<MachineRules> kTable;
  void Read(RowReader& in);

  struct Step {
    void Read(RowReader& in);
    double exp = 0;  // in crystals
  };
  std::map<int, std::vector<Step>> LEVEL_FLV;  // by curve, what each level takes to the next
  Id<ItemRow> Item;
  Id<BuffRow> Effect;  // has its level
  double Power = 0;
  std::vector<double> Shield;  // percent of the captain's health, by level
  Reward Make, Rebirth;        // prices; the first is in crystals

  double ShieldAt(int level) const;
  AttributeGains GainsAt(int level) const { return {{kWorthOfEffect, Power * level}}; }
  GrowthStep After(int level) const;
  double EatenBy(int level) const;  // crystals

 private:
  const std::vector<Step>& Steps() const { return LEVEL_FLV.at(1); }
};

constexpr int kMachinePlace = 8;  // where it is worn, behind ornaments and weapons
