#include "combat/battle/stage/stageRecords.h"

#include "base/client.h"
#include "combat/battle/stage/stageRow.h"

clsStageRecords& StageRecords() { return Client::Current().Get<clsStageRecords>(); }

int clsStageRecords::StarsOf(int StageId) const {
  const auto found = stages.find(StageId);
  return found == stages.end() ? 0 : found->second.Score;
}

bool clsStageRecords::CanSweep(int StageId) const { return StarsOf(StageId) >= StageRow::kStars; }

void clsStageRecords::ClearData() {
  stages.clear();
  trialStages.clear();
  trials.clear();
  OpenBossBox.clear();
  OpenChapterBox.clear();
  OpenStarBox.clear();
  told = {};
}
