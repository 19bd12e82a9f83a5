#include "feature/battlefieldRow.h"

#include <algorithm>

#include "base/row/neededRows.h"
#include "base/row/rowReader.h"
#include "base/row/written.h"
#include "record/item/reward.h"

const OneRow<DuelRules> DuelRules::kTable("setting/battlefield_cfg", "ConstCfg");
const OneRow<DuelBoxes> DuelBoxes::kTable("setting/battlefield_cfg", "ConstCfg");
const RowTable<DuelTierRow> DuelTierRow::kTable("setting/battlefield_cfg", "TierCfg");
const NeededRows kNeededTiers{&DuelTierRow::kTable};
const RowTable<DuelSeasonRow> DuelSeasonRow::kTable("setting/battlefield_cfg", "FightGameCfg");

void DuelRules::Read(RowReader& in) {
  REQUIRED_FIELDS(in, CheckMatchTime, MaxMatchTime, MinScore, WinScore, LoseScore, NewGameScoreRate,
                  DefaultRanking, MaxReport, DefaultMercenaryList);
  if (DefaultMercenaryList.size() != kTeam) in.Complain("a team has three companions");
  in.IgnoreRest();
}

void DuelBoxes::Read(RowReader& in) {
  std::vector<Id<RewardRule>> DayReward, WeekReward;
  std::vector<int> DayRewardCount, WeekRewardCount;
  REQUIRED_FIELDS(in, DayReward, DayRewardCount, WeekReward, WeekRewardCount);
  const auto pair = [&in](const std::vector<Id<RewardRule>>& rules,
                          const std::vector<int>& counts) {
    std::vector<Box> boxes;
    if (rules.size() != counts.size()) in.Complain("each box needs a count");
    for (std::size_t i = 0; i < std::min(rules.size(), counts.size()); ++i) {
      boxes.push_back({rules[i].Int(), counts[i]});
    }
    return boxes;
  };
  day = pair(DayReward, DayRewardCount);
  week = pair(WeekReward, WeekRewardCount);
  in.IgnoreRest();
}

void DuelTierRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name, Score, Reward);
}

const DuelTierRow& DuelTierRow::For(double score) {
  const DuelTierRow* reached = &NeededRow<DuelTierRow, 1>();
  for (const DuelTierRow& tier : kTable) {
    if (score >= tier.Score) reached = &tier;
  }
  return *reached;
}

void DuelSeasonRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name, StartTime, EndTime);
  start = WrittenTime(in, "StartTime");
  end = WrittenTime(in, "EndTime");
  if (end < start) in.Complain("it ends before it begins");
  in.CheckLater([id = id, start = start] {
    const DuelSeasonRow* const last = kTable.Find(id - 1);
    return last && start <= last->end ? "it begins before the last one has ended" : "";
  });
}
