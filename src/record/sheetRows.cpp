/*
 * Ties the row types to the setting files and sheets that they are loaded from, and reads the rows
 * that need more than raw columns.
 */
#include "record/sheetRows.h"

#include "base/row/rowReader.h"
#include "base/setting.h"

const RowTable<MonsterSheetRow> MonsterSheetRow::kTable("setting/monster_cfg", "ConstInfo.怪物表");
const RowTable<PartSheetRow> PartSheetRow::kTable("setting/part_cfg", "ConstInfo.部位表");
const RowTable<NpcSheetRow> NpcSheetRow::kTable("setting/npc_cfg", "ConstInfo.NPC_配置表");
const RowTable<CounterRow> CounterRow::kTable("setting/yongbing_cfg", "AttributeCounter");

void CounterName::Read(RowReader& in) {
  in.Convert(in.Here(), name);
  // The lambda keeps its own copy of the name, because the check is put off and must not lean on
  // this object.
  in.CheckLater([wanted = name] {
    return ALLSETTING("MONSTER_CFG"_n)["AttributeCounter"_n][wanted] ? ""
                                                                     : "no counter " + wanted.Str();
  });
}

const RowTable<MercenarySheetRow> MercenarySheetRow::kTable("setting/yongbing_cfg",
                                                            "ConstInfo.佣兵表");

const RowTable<BondRow> BondRow::kTable("setting/yongbing_cfg", "ConstInfo.羁绊表");

void BondRow::Read(RowReader& in) {
  FIELDS(in, Object, UniqueSkill, ListId, UniqueSkillDamage, Health);
}

void MercenarySheetRow::Read(RowReader& in) {
  // Only the key and Fetter become typed members; the base class then reads the same row.
  in.Key(id);
  FIELDS(in, Fetter);
  in.IgnoreRest();  // sheetColumns.cpp checks them
  RawRow::Read(in);
}
