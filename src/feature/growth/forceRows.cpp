#include "feature/growth/forceRows.h"

#include "base/row/neededRows.h"
#include "base/row/rowReader.h"
#include "record/sheetRows.h"

const RowTable<ForceRow> ForceRow::kTable("setting/force_cfg");
const NeededRows kNeededForce{&ForceRow::kTable};

void ForceRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Price, Gains);
  in.CheckAs<CounterGains>({"Gains"});
}

GrowthStep ForceRow::ToOpen(const std::set<int>& open) const {
  if (open.contains(id)) return {.barrier = "已经点亮"};
  const bool isNext = Place() == 1 || open.contains(id - 1);
  return {.price = {Price}, .barrier = isNext ? "" : "需要先点亮前一段"};
}
