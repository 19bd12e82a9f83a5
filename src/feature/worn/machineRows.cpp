#include "feature/worn/machineRows.h"

#include <algorithm>
#include <utility>

#include "base/row/neededRows.h"
#include "base/row/rowReader.h"
#include "combat/buff/buffRow.h"

const OneRow<MachineRules> MachineRules::kTable("setting/item/shen_ji_cfg");
const NeededRows kNeededMachine{&MachineRules::kTable};

void MachineRules::Read(RowReader& in) {
  REQUIRED_FIELDS(in, LEVEL_FLV, Item, Effect, Power, Shield, Make, Rebirth);
  if (!LEVEL_FLV.contains(1)) {
    in.Complain("LEVEL_FLV", "lacks the curve 1");
    LEVEL_FLV[1] = {};
  }
  if (Shield.size() != Steps().size() + 1) in.Complain("Shield", "each level needs a number");
}

void MachineRules::Step::Read(RowReader& in) { REQUIRED_FIELDS(in, exp); }

double MachineRules::ShieldAt(int level) const {
  return Shield.at(std::clamp(level, 1, static_cast<int>(Shield.size())) - 1);
}

GrowthStep MachineRules::After(int level) const {
  if (level < 1 || std::cmp_greater(level, Steps().size())) {
    return GrowthStep::Done("已达到最高等级");
  }
  return {.price = {{Make.item.Int(), Steps()[level - 1].exp}}};
}

double MachineRules::EatenBy(int level) const {
  double eaten = 0;
  for (int i = 1; i < level; ++i) eaten += Steps().at(i - 1).exp;
  return eaten;
}
