#include "combat/battle/stage/stageRecords.h"

#include "base/client.h"

clsStageRecords& StageRecords() { return Client::Current().Get<clsStageRecords>(); }

void clsStageRecords::ClearData() {
  stages.clear();
  trialStages.clear();
  trials.clear();
  OpenBossBox.clear();
  OpenChapterBox.clear();
  OpenStarBox.clear();
  told = {};
}
