#pragma once

#include "combat/fighter/stageBoost.h"
#include "sim/practice/stages.h"
#include "sim/practiceServer.h"
#include "sim/sharedStage.h"

// As at the end of a fight to which this account has led a team.
inline void WinShared(Account& me, int StageId, SharedStage::Errand errand) {
  const StageRow& row = StageRow::kTable.At(StageId);
  const auto stage = practiceServer().OpenStage(row, true);
  stage->errand = errand;
  stage->errand.leader = me.Uid();
  stage->Join(me.role, [](Name, const Args&) {});
  me.run = Account::Run{.stage = &row, .shared = stage};
  WinStage(me, StageRow::kStars);
  me.run.reset();
}
