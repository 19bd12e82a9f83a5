#include "record/sheetRows.h"

#include "base/row/rowReader.h"

const RowTable<MonsterSheetRow> MonsterSheetRow::kTable("setting/monster_cfg", "ConstInfo.怪物表");
const RowTable<PartSheetRow> PartSheetRow::kTable("setting/part_cfg", "ConstInfo.部位表");
const RowTable<NpcSheetRow> NpcSheetRow::kTable("setting/npc_cfg", "ConstInfo.NPC_配置表");
const RowTable<MercenarySheetRow> MercenarySheetRow::kTable("setting/yongbing_cfg",
                                                            "ConstInfo.佣兵表");

void MercenarySheetRow::Read(RowReader& in) {
  in.Key(id);
  RawRow::Read(in);
}
