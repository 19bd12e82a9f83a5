#pragma once

#include "base/extension/snapshot.h"
#include "record/services.h"

// Installs the handlers of the server's messages about stages and fights, a family to a file, and
// answers what the rooms below ask about the running one.
class StageRpc : public StageService {
 public:
  StageRpc();

  bool HasLatestMap() const override;
  void CountReborn(bool IsGold) override;
  int RunningStageId() const override;
  std::optional<bool> IsLastStageWon() const override;

 private:
  struct ForSnapshots : RunningStage {
    int GetStageId() const override;
  } m_ForSnapshots;
};

void InstallStageHandlers();
void InstallStageResultHandlers();
void InstallStageListHandlers();
