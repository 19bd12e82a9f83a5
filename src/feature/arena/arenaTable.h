#pragma once

#include <string>
#include <utility>
#include <vector>

#include "combat/battle/stage/stageRow.h"
#include "record/item/reward.h"

// What setting/arena_cfg says of the ladder. Both ends read it.
struct ArenaTable {
  static const OneRow<ArenaTable> kTable;
  void Read(RowReader& in);

  // How far apart the opponents are that a player of these ranks is offered.
  struct Distance {
    void Read(RowReader& in);
    int SID = 0, Span = 1;
    std::pair<int, int> Area;
  };
  // Who holds a rank that no player has.
  struct Robot {
    void Read(RowReader& in);
    std::string Name;
    int Level = 0, Fight = 0, Section = 0;
    std::pair<int, int> Arena;   // section and rank
    std::vector<int> ShapeList;  // companions
  };
  // The rank of somebody. The upper section stands above all of the lower one.
  struct Rung {
    static constexpr int kLower = 1, kUpper = 2, kUnranked = -1;
    bool operator==(const Rung&) const = default;
    bool IsRanked() const { return rank >= 1; }
    bool MayRise() const { return section == kLower && IsRanked() && rank <= 3; }

    int section = kLower, rank = kUnranked;
  };
  enum Result { kLost, kWon, kMadeWay };  // in a report; the last without a duel of his own
  struct Prize {
    void Read(RowReader& in);
    bool IsFor(const Rung& best) const;
    Rewards RewardsIn(int section) const;  // the upper one adds half as many tokens again

    int Need = 0, Section = Rung::kLower;
    BonusId Reward;
  };

  int GradeOf(int rank) const;  // from 1, the best
  // What each fighter has grown by who is no player's, as Simulation::opponent has it.
  Table GearAt(int level) const;
  double PowerAt(int level) const { return power * level * level; }  // with that

  std::vector<int> grades;                       // the last rank of each
  std::vector<std::vector<Distance>> distances;  // by section
  std::vector<std::vector<Robot>> robots;
  std::vector<std::pair<Name, double>> gear;  // for each level beyond the fifth
  double power = 0;                           // for the square of a level
  std::vector<Prize> pointPrizes;             // for so many duels of a day
  std::vector<Prize> rankPrizes;              // for a rank that was reached
  int dayTimes = 0;                           // duels that a day allows
  std::vector<double> prices;                 // of each further one, in diamonds
};
