#pragma once

#include "combat/fighter/stageBoost.h"
#include "sim/practice/stages.h"
#include "sim/practiceServer.h"
#include "sim/sharedStage.h"

// As at the end of a fight in the time realm to which this account has led a team.
inline void WinRealm(Caller& me, int key) {
  constexpr int kRealm = 1101;
  const StageRow& row = StageRow::kTable.At(kRealm);
  const auto stage = practiceServer().OpenStage(row, true);
  stage->key = {SecretKeyRow::kTable.Find(key), me.Uid()};
  me.run = Caller::Run{.stage = &row, .shared = stage};
  WinStage(me, StageRow::kStars);
  me.run.reset();
}
