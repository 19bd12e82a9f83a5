#pragma once

#include "sim/duelStage.h"

class Caller;

// Its standing in the running season.
double DuelScoreOf(Caller& me);
int DuelRankOf(Caller& me);

// In all seasons.
int DuelsFought(Caller& me);
int DuelsWon(Caller& me);

// The three who fight for it: as it has chosen them last.
std::vector<int> TeamForDuels(Caller& me);

void SettleDuel(Caller& me, const StageRow& stage, const DuelStage::Side& own,
                const DuelStage::Side& other);
