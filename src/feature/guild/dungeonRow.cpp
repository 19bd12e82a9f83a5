/*
 * Loads the guild dungeons from the settings and translates both ways between a stage id and its
 * place, which is a dungeon id with a level.
 */
#include "feature/guild/dungeonRow.h"

#include "base/row/rowReader.h"
#include "combat/battle/stage/stageRow.h"

const RowTable<GuildDungeonRow> GuildDungeonRow::kTable("setting/guild_cfg", "SUBLINE");

void GuildDungeonRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Name, Levels);
}

void GuildDungeonRow::Difficulty::Read(RowReader& in) { REQUIRED_FIELDS(in, Stage, Prize); }

GuildDungeonRow::Place GuildDungeonRow::OfStage(int StageId) {
  for (const GuildDungeonRow& row : kTable) {
    for (std::size_t i = 0; i < row.Levels.size(); ++i) {
      if (row.Levels[i].Stage.Int() == StageId) return {row.id, static_cast<int>(i) + 1};
    }
  }
  return {};
}

int GuildDungeonRow::StageAt(Place place) {
  const GuildDungeonRow* const row = kTable.Find(place.dungeon);
  // Level 1 is Levels[0], so level 0 or one above the size gives 0 instead of reading outside the
  // vector.
  const bool isThere =
      row && place.level >= 1 && std::cmp_less_equal(place.level, row->Levels.size());
  return isThere ? row->Levels[place.level - 1].Stage.Int() : 0;
}
