#pragma once

#include <optional>

#include "base/module.h"
#include "core/closure.h"
#include "core/table.h"

struct StageRow;

// What the server tells of the rune sanctuary.
class Nest : public Module {
 public:
  Nest();

  struct Told {
    int Id = 0, Star = 0, FastSweepTime = 0, KillDeadBossNum = 0;
    int FreshType = 0, FreshNeedGlod = 0;
    std::optional<int> Ref;        // refreshes, once they are told
    std::optional<double> FullAt;  // when all visits have come back, once that is told
    double Prob = 0, BossTime = 0, FreshTime = 0;
    bool GoldSweep = false;
    Table Reward, ReWardList;
  };
  const Told& Get() const { return told; }
  void ClearData() override { told = {}; }

 private:
  Told told;
};

Nest& nest();

// How many visits of the rune sanctuary are left while the last needs so many seconds to come back.
int NestVisits(double untilFull);
double NestVisitPeriod();  // seconds that each needs
int MostNestVisits();
constexpr int kBoughtNestVisits = 5;  // at once

// Its lord comes after so many wins, to whom a player goes in the hardest strength that he has won.
constexpr int kWinsToNestLord = 10;
const StageRow* NestLordStage(const Closure<bool(int StageId)>& hasWon);
