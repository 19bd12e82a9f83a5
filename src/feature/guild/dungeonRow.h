#pragma once

#include <string>
#include <vector>

#include "base/row/rowTable.h"
#include "record/item/reward.h"

struct StageRow;

// A dungeon of the guilds: SUBLINE of setting/guild_cfg. Each difficulty is a stage for a team.
struct GuildDungeonRow {
  struct Difficulty {
    void Read(RowReader& in);

    Id<StageRow> Stage;
    Rewards Prize;
  };
  static const RowTable<GuildDungeonRow> kTable;
  void Read(RowReader& in);

  // Counts from 1; none for any other stage.
  struct Place {
    int dungeon = 0, level = 0;
  };
  static Place OfStage(int StageId);
  static int StageAt(Place place);  // 0 = none

  static constexpr int kTimes = 2;       // that a win pays each day
  static constexpr int kMostBought = 2;  // further ones
  static constexpr double kPrice = 50;   // of each, in diamonds

  int id = 0;
  std::string Name;
  std::vector<Difficulty> Levels;
};
