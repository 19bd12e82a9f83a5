#pragma once

#include <array>
#include <string>
#include <vector>

#include "base/module.h"
#include "feature/goals.h"

class clsItemData;

// What the rune lab of a guild does for a fine rune: LAB of setting/guild_cfg.
struct LabWorkRow {
  static const RowTable<LabWorkRow> kTable;
  void Read(RowReader& in);

  enum Kind { kRecast = 1, kModel, kRefresh };
  int TimesAt(int level) const;  // a day, by the level of the lab

  int id = 0;
  std::string Name, Text;
  Reward Price;
  double Times = 0, PerLevel = 0;
};

// The player chooses a rune, and what is to be done with it.
class RuneLab : public Module {
 public:
  RuneLab();
  void ClearData() override { told = {}; }

  std::vector<Goal> List() const;

 private:
  void AddWork(std::vector<Goal>& goals, const clsItemData& rune) const;

  struct Told {
    double RuneUid = 0;  // of the chosen one
    int AttrPos = 0;     // which of its base attributes can turn to another kind
    int NewAttrId = 0;   // that kind, if one is offered
    Value NewHigh;       // the high attribute that is offered, or none
    std::array<int, LabWorkRow::kRefresh + 1> times = {};  // left today, by the kind of work
  } told;
};

RuneLab& runeLab();
