#pragma once

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "base/clsListener.h"
#include "base/module.h"
#include "core/table.h"
#include "record/item/reward.h"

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

  struct Secret {
    int KeyId = 0, Hierarchy = 0, Status = 0, StageId = 0, LeftTimes = 0, BuyTimes = 0;
    int LastKeyId = 0, MaxSecretLV = 0, PassSecretCount = 0, DayEnergy = 0, DayPassCount = 0;
    int DayEnergyStatus = 0, LastWeekMaxkeyId = 0, MaxHierarchyTeamer = 0;
    double LessTime = 0;
  };
  struct Expedition {
    int HighLevel = 0, HighLayer = 0, HistoryTotalStar = 0;
    int Times = 0, FreeTimes = 0;  // runs of today that have begun, and that cost nothing
    int Level = 0;                 // of the run; 0 = there is none yet

    struct Layer {
      enum Status {
        kAhead,
        kWon,
        kSupplied
      };  // in this run; after a layer something can be bought
      int Star = 0, Status = kAhead;
    };
    struct LevelInfo {
      int Star = 0;
      std::vector<Layer> layers;
    };
    std::map<int, LevelInfo> levels;      // that are open
    std::map<int, Rewards> FirstRewards;  // by level; none are left of one that has been won
    std::set<int> StarExchangeInfos;
  };
  struct Nest {
    int Id = 0, Star = 0, FastSweepTime = 0, KillDeadBossNum = 0;
    int FreshType = 0, FreshNeedGlod = 0;
    std::optional<int> Ref;        // refreshes, once they are told
    std::optional<double> FullAt;  // when all visits have come back, once that is told
    double Prob = 0, BossTime = 0, FreshTime = 0;
    bool GoldSweep = false;
    Table Reward, ReWardList;
  };
  // The further ways to play stages, as the server's messages name them.
  struct Told {
    int DramaTimes = 0, FigureTimes = 0, FigureResetTimes = 0, FigureBuyTimes = 0;
    int OnHookTimes = 0, OnHookRefreshTimes = 0, OnHookRecord = 0, DoubleRewardTimes = 0;
    double LastJoinTime = 0;
    Table DrawChapterList, AdventureList;
    Secret secret;
    Expedition expedition;
    Nest nest;
  } told;

  void ClearData() override;
};

clsStageRecords& StageRecords();
