#pragma once

#include <map>
#include <string>

#include "base/row/rowTable.h"
#include "record/item/reward.h"

struct StageRow;

// A boss of the guilds: BOSS of setting/guild_cfg. Each stands in a stage of its own.
struct GuildBossRow {
  // The monster that it is at a level.
  struct Kind {
    void Read(RowReader& in);
    double MaxHp() const;
    Reward ShareOf(double hurt) const;  // what so much of its health brings

    int BOSSID = 0;
    int Level = 1;        // as those of other stages
    Value MonsterEffect;  // a list of { counter, value }
    Reward Prize;         // for the whole of it
  };
  static const RowTable<GuildBossRow> kTable;
  void Read(RowReader& in);
  const Kind* FindKind(int level, int type) const;  // or none
  static constexpr int kType = 1;                   // there are no others

  static constexpr int kTimes = 3;  // that each member may fight it

  int id = 0;
  std::string BossName;
  double ActiveTime = 0;  // seconds that it stays
  Id<StageRow> Stage;
  std::map<int, std::map<int, Kind>> levels;  // by level and type
};
