#include "feature/arena/arenaTable.h"

#include <algorithm>

#include "base/row/neededRows.h"
#include "base/row/rowReader.h"
#include "record/sheetRows.h"

const OneRow<ArenaTable> ArenaTable::kTable("setting/arena_cfg", "ConstInfo");
const NeededRows kNeededArena{&ArenaTable::kTable};

void ArenaTable::Read(RowReader& in) {
  in.Field("区间表", distances);
  in.Field("机器人配置", robots);
  in.Field("机器人装备", gear);
  in.CheckAs<CounterGains>({"机器人装备"});
  in.Field("机器人战力", power);
  in.Field("积分奖励表", pointPrizes);
  in.Field("最高排名奖励表", rankPrizes);
  in.Field("每日次数", dayTimes);
  in.Field("购买次数价格", prices);
  in.Field("段位", grades);
  in.IgnoreRest();  // the fight reads it by itself
}

int ArenaTable::GradeOf(int rank) const {
  return static_cast<int>(std::ranges::lower_bound(grades, rank) - grades.begin()) + 1;
}

Table ArenaTable::GearAt(int level) const {
  constexpr int kBare = 5;
  Table gains;
  for (const auto& [name, amount] : gear) {
    gains.Push(Table{{"key", name}, {"value", amount * (level - kBare)}});
  }
  return Table::List({Table{{"group", "机器人"}, {"counterList", gains}}});
}

void ArenaTable::Distance::Read(RowReader& in) { REQUIRED_FIELDS(in, SID, Span, Area); }

void ArenaTable::Robot::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Name, Level, Fight, Section, Arena, ShapeList);
  in.CheckAs<std::vector<Id<MercenarySheetRow>>>({"ShapeList"});
}

void ArenaTable::Prize::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Need, Reward);
  FIELDS(in, Section);
}

bool ArenaTable::Prize::IsFor(const Rung& best) const {
  return best.IsRanked() &&
         (best.section > Section || (best.section == Section && best.rank <= Need));
}

Rewards ArenaTable::Prize::RewardsIn(int section) const {
  constexpr int kTokens = 1005;
  Rewards rewards = GetRewardListByBonusId(Reward.id);
  for (::Reward& reward : rewards) {
    if (section == Rung::kUpper && reward.item == kTokens) reward.Amount *= 1.5;
  }
  return rewards;
}
