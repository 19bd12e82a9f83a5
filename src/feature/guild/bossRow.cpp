/*
 * Reads the guild's bosses by level and type, and works out the full health of one and the reward
 * for a part of it.
 */
#include "feature/guild/bossRow.h"

#include <algorithm>
#include <cmath>

#include "base/row/rowReader.h"
#include "combat/battle/stage/stageRow.h"
#include "record/monsterMgr.h"
#include "record/sheetRows.h"

const RowTable<GuildBossRow> GuildBossRow::kTable("setting/guild_cfg", "BOSS");

void GuildBossRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, BossName, ActiveTime, Stage);
  in.Rest(levels);
  // The levels must run from 1 without a gap: 1, 2 and 4 bring a complaint about 3. A row without
  // levels is still checked for level 1.
  for (int level = 1; std::cmp_less_equal(level, std::max<std::size_t>(levels.size(), 1));
       ++level) {
    if (!FindKind(level, kType)) in.Complain("lacks a monster for level " + std::to_string(level));
  }
}

void GuildBossRow::Kind::Read(RowReader& in) {
  REQUIRED_FIELDS(in, BOSSID, Level, MonsterEffect, Prize);
  in.CheckAs<MonsterGains>({"MonsterEffect"});
}

const GuildBossRow::Kind* GuildBossRow::FindKind(int level, int type) const {
  const auto types = levels.find(level);
  if (types == levels.end() || !types->second.contains(type)) return nullptr;
  return &types->second.at(type);
}

double GuildBossRow::Kind::MaxHp() const {
  clsMonsterData monster;
  monster.UpdateInfo(Table{{"Id", BOSSID}, {"MissionLv", Level}});
  monster.AddCounterGroup("副本加成"_n, MonsterEffect.AsTable());
  return monster.GetByName("MaxHp"_n).Number();
}

Reward GuildBossRow::Kind::ShareOf(double hurt) const {
  Reward share = Prize;
  // Rounded down, and never more than the whole prize: 250 of 1000 health with a prize of 30
  // brings 7.
  share.Amount = std::floor(Prize.Amount * std::min(hurt / MaxHp(), 1.0));
  return share;
}
