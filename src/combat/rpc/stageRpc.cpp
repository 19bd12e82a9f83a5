#include "combat/rpc/stageRpc.h"

#include "base/client.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/rpc/combatRpc.h"

StageRpc::StageRpc() {
  Client::Current().Provide<StageService>(*this);
  Client::Current().Provide<RunningStage>(m_ForSnapshots);
  InstallStageHandlers();
  InstallStageResultHandlers();
  InstallStageListHandlers();
  InstallFightHandlers();
  InstallFighterStateHandlers();
  InstallShowHandlers();
}

bool StageRpc::HasLatestMap() const { return !StageRecords().stages.empty(); }

void StageRpc::CountReborn(bool IsGold) {
  StageRun& run = stage::InstMgr().run;
  ++(IsGold ? run.RebornTimes : run.FreeRebornTimes);
}

int StageRpc::RunningStageId() const { return stage::InstMgr().GetCurrentId(); }

std::optional<bool> StageRpc::IsLastStageWon() const { return stage::InstMgr().run.end.IsWon(); }

int StageRpc::ForSnapshots::GetStageId() const { return stage::InstMgr().GetCurrentId(); }
