#include "feature/growth/archiveRows.h"

#include "base/row/rowReader.h"
#include "combat/battle/stage/stageRow.h"

const RowTable<BiographyRow> BiographyRow::kTable("setting/yongbing_cfg", "ConstInfo.佣兵传记表");

void BiographyRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Mercenary, StageId, Text);
  FIELDS(in, Words);
  in.IgnoreRest();  // its Id, by which clsMercenaryMgr marks a new one
  in.CheckLater("Words", [words = Words] {
    for (const auto& [npc, text] : words) {
      if (!NpcSheetRow::kTable.Find(npc)) return "nobody is " + std::to_string(npc);
    }
    return std::string();
  });
}

const BiographyRow* BiographyRow::Of(int companion) {
  for (const BiographyRow& row : kTable) {
    if (row.Mercenary == companion) return &row;
  }
  return nullptr;
}
