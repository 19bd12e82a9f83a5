#include "combat/battle/stage/stageRecords.h"

#include "base/client.h"
#include "combat/battle/stage/stageRow.h"

clsStageRecords& StageRecords() { return Client::Current().Get<clsStageRecords>(); }

bool clsStageRecords::CanSweep(int StageId) const {
  const auto found = stages.find(StageId);
  return found != stages.end() && found->second.Score >= StageRow::kStars;
}

void clsStageRecords::ClearData() {
  stages.clear();
  trialStages.clear();
  trials.clear();
  OpenBossBox.clear();
  OpenChapterBox.clear();
  OpenStarBox.clear();
  told = {};
}
