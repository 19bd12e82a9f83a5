#pragma once

#include "core/closure.h"

struct StageRow;

// How many visits of the rune sanctuary are left while the last needs so many seconds to come back.
int NestVisits(double untilFull);
double NestVisitPeriod();  // seconds that each needs
int MostNestVisits();
constexpr int kBoughtNestVisits = 5;  // at once

// Its lord comes after so many wins, to whom a player goes in the hardest strength that he has won.
constexpr int kWinsToNestLord = 10;
const StageRow* NestLordStage(const Closure<bool(int StageId)>& hasWon);
