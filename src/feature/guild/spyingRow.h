#pragma once

#include <string>
#include <vector>

#include "base/row/rowTable.h"
#include "record/item/reward.h"

// A guild without players, on which others spy where there are too few with some: SPY of
// setting/guild_cfg.
struct SpiedGuildRow {
  static const RowTable<SpiedGuildRow> kTable;
  void Read(RowReader& in);

  int id = 0;
  std::string Name;
  int Level = 1;                         // of its guards
  double Fighting = 0;                   // of each
  std::vector<std::vector<int>> Guards;  // their companions; the first is the guard himself

  static constexpr int kStage = 90041;
  static constexpr int kOffers = 6, kTargets = 3, kGuards = 3;  // of a week; of each guild
  static constexpr int kTimes = 2;        // duels that a day allows each member
  enum Pot { kClosed, kFull, kEmptied };  // for a member
  // What a member gets of the pot for so many guards that have fallen.
  static Rewards ShareOf(int guards) {
    return {Reward(ItemRow::kDiamonds, 5.0 * guards), Reward(1018, 10.0 * guards)};
  }
  static Rewards PrizeOfBest() { return {Reward(49057, 1)}; }
};
