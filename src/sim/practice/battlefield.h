#pragma once

#include "sim/duelStage.h"

class Account;

// Its standing in the running season.
double DuelScoreOf(Account& me);
int DuelRankOf(Account& me);

// In all seasons.
int DuelsFought(Account& me);
int DuelsWon(Account& me);

// The three who fight for it: as it has chosen them last.
std::vector<int> TeamForDuels(Account& me);

void SettleDuel(Account& me, const StageRow& stage, const DuelStage::Side& own,
                const DuelStage::Side& other);
