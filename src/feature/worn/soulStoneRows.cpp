#include "feature/worn/soulStoneRows.h"

#include "base/row/neededRows.h"
#include "base/row/rowReader.h"
#include "record/sheetRows.h"

const RowTable<SoulStoneRow> SoulStoneRow::kTable("setting/item/soulstone_cfg");
const NeededRows kNeededStones{&SoulStoneRow::kTable};

void SoulStoneRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, ShenTiType, Gains);
  FIELDS(in, StrengthensSkill);
  in.CheckAs<CounterGains>({"Gains"});
}

const SoulStoneRow& SoulStoneRow::Of(int type) {
  for (const SoulStoneRow& row : kTable) {
    if (row.ShenTiType == type) return row;
  }
  Fail("a type of god bodies without a soul stone");
}

AttributeGains SoulStoneRow::GainsAt(int level) const {
  AttributeGains gains = Gains;
  for (auto& [counter, amount] : gains) amount *= level;
  return gains;
}
