#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "screen/scene/sceneObj.h"
#include "screen/widget/comp2D.h"

// The frames that end a stage or interrupt it. Each is created here; StageFrames puts it on the
// screen and calls ShowFrame. Those that end a stage leave it by themselves, see stage/leave.h.
class clsStageFrame : public clsComp2D {
  GAME_CLASS(clsStageFrame, clsComp2D)

 public:
  virtual void ShowFrame() {}
  virtual void InitRebornInfo() {}  // the count of revivals has changed
};

struct StageResult {
  int StarNum = 0;
  std::vector<int> conditionList;  // which of the stars 1 to 3
  double Time = 0;                 // seconds
  ObjUid MvpUid = 0;
};

using StageFrame = std::unique_ptr<clsStageFrame>;
using FrameCallback = std::function<void()>;

enum class Evaluation { Normal, Team, Secret };

StageFrame NewOptimumFrame(FrameCallback onEnd);  // the highlight before the stars
StageFrame NewEvaluateFrame(Evaluation kind, const StageResult& result);
StageFrame NewCampEvaluateFrame(bool IsPvP, bool isWon, const Table& ResultData);
StageFrame NewPassFailFrame();

StageFrame NewRebornFrame(FrameCallback onTimeOut);  // without a callback it has no countdown
StageFrame NewSecretRebornFrame();
StageFrame NewExitConfirmFrame(FrameCallback onClose, FrameCallback onConfirm);

StageFrame NewArenaBalanceFrame(bool isWon);
StageFrame NewExploreFightBalanceFrame(bool isWon);
StageFrame NewGuildSpyResultView(bool isWon);

StageFrame NewExitFrame(FrameCallback onClose);
StageFrame NewFactionExitFrame(FrameCallback onClose);
StageFrame NewRoleIntroduceFrame(int MercenaryId, FrameCallback onClose);
