#pragma once

#include <string>

#include "base/row/rowTable.h"
#include "record/item/reward.h"

struct StageRow;

// The ranks that contributions of a week lead to, from the lowest, and what each pays once a week:
// POSITIONS of setting/zhenying_cfg.
struct FactionPositionRow {
  static const RowTable<FactionPositionRow> kTable;
  void Read(RowReader& in);

  static const FactionPositionRow& For(double contri);

  int id = 0;
  std::string Name;
  double Need = 0;
  Rewards Prize;
};

// What a player is called for all that he has ever contributed: TITLES of that table.
struct FactionTitleRow {
  static const RowTable<FactionTitleRow> kTable;
  void Read(RowReader& in);

  static const FactionTitleRow& For(double exp);

  int id = 0;
  std::string Name;
  double Need = 0;
};

// A monster of the battle's lobby, by its number: MONSTERSTAGE of that table.
struct FactionMonsterRow {
  static const RowTable<FactionMonsterRow> kTable;
  void Read(RowReader& in);

  double Score = 0;
  std::string MonsterLevel;
  Id<StageRow> Stage;  // of the fight
};
