#pragma once

#include <string>
#include <vector>

#include "base/row/rowTable.h"

struct RewardRule;

// The sheets of setting/battlefield_cfg.

struct DuelRules {
  static const OneRow<DuelRules> kTable;
  void Read(RowReader& in);

  double CheckMatchTime = 5, MaxMatchTime = 30;  // seconds
  double MinScore = 0, WinScore = 0, LoseScore = 0;
  double NewGameScoreRate = 1;  // of its points that a season hands on to the next
  int DefaultRanking = 0;       // of who has not fought
  int MaxReport = 10;
  static constexpr std::size_t kTeam = 3;
  std::vector<int> DefaultMercenaryList;  // whom everybody may send
};

// The boxes for so many duels.
struct DuelBoxes {
  static const OneRow<DuelBoxes> kTable;
  void Read(RowReader& in);

  enum Mode { kDay = 1, kWeek };
  struct Box {
    int rule = 0, duels = 0;  // what it holds, and what it needs
  };
  const std::vector<Box>& Of(int mode) const { return mode == kDay ? day : week; }

  std::vector<Box> day, week;
};

// A tier is for who has that many points.
struct DuelTierRow {
  static const RowTable<DuelTierRow> kTable;
  void Read(RowReader& in);

  static const DuelTierRow& For(double score);

  int id = 0;
  std::string name;
  double Score = 0;
  Id<RewardRule> Reward;  // for who ends a season there
};

// One after the other. The times are written as the window shows them.
struct DuelSeasonRow {
  static const RowTable<DuelSeasonRow> kTable;
  void Read(RowReader& in);
  enum Change { kNone, kEnds, kBegins };  // that comes next

  int id = 0;
  std::string name, StartTime, EndTime;
  double start = 0, end = 0;  // seconds since 1970
};
