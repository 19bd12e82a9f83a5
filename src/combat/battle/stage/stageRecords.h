#pragma once

#include <map>
#include <set>
#include <vector>

#include "base/clsListener.h"
#include "base/module.h"
#include "core/table.h"

// What the player has achieved in the stages, and how often each may still be played.
class clsStageRecords : public clsListener, public Module {
  GAME_CLASS(clsStageRecords, clsListener)
  GAME_EVENT(UpdateStageAttribute)  // the id of a stage whose count was reset
  GAME_EVENT(UpdateTimes)           // of the heroes' stories

 public:
  enum Status { STATUS_CLEAR = 1, STATUS_ALLOW, STATUS_NEW };
  struct Stage {
    int status = 0;
    int Score = 0;  // stars
    int LeftTimes = 0, ResetTimes = 0;
  };
  struct TrialStage {
    int status = 0;
    int Stars = 0;
    bool FirstReward = false;  // it is taken
  };
  struct Trial {
    int Times = 0, BuyTimes = 0;
  };

  // By id.
  std::map<int, Stage> stages;
  int StarsOf(int StageId) const;
  bool CanSweep(int StageId) const;  // it has been mastered
  std::map<int, TrialStage> trialStages;
  std::map<int, Trial> trials;

  // The boxes that are open.
  std::set<int> OpenBossBox, OpenChapterBox;
  std::set<std::pair<int, int>> OpenStarBox;  // chapter and step

  // Of dramas and heroes' stories, as the server's messages name it.
  struct Told {
    int DramaTimes = 0, FigureTimes = 0, FigureResetTimes = 0, FigureBuyTimes = 0;
    Table DrawChapterList;
  } told;

  void ClearData() override;
};

clsStageRecords& StageRecords();
