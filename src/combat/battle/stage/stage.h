#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/module.h"
#include "combat/battle/stage/stageEnd.h"
#include "combat/battle/stage/stageType.h"
#include "screen/scene/sceneObj.h"

struct StageRow;

// Damage dealt, damage taken and healing done.
struct CombatSums {
  double HurtSum = 0, HitNum = 0, CureNum = 0;
};

// Of a player, and of its companions by their ids.
struct CombatStatEntry : CombatSums {
  std::map<int, CombatSums> MercenaryData;
};

// What belongs to one run through a stage. It stays until the next one begins, for the results.
struct StageRun {
  double CurrentTime = 0;  // battle clock: countdowns and damage a second run against it
  double MoneyBefore = 0;  // in the hero's purse
  double MoneyWon = 0;     // what has come into it by the result, coins included
  int Learners = 0;        // companions who had something left to learn
  bool wasWon = false;     // at an earlier time
  bool isBack = false;     // over a new link
  std::map<ObjUid, CombatStatEntry> CombatStat;
  int RebornTimes = 0;  // paid ones
  int FreeRebornTimes = 0;
  // Host's ms: the last common skill in a duel, of the player's companions and of the opponent's.
  std::optional<double> CommonSkillTime, OpponentSkillTime;
  std::optional<double> BossHpMet;  // of a guild's boss, once it is there
  double BossHpSeen = 0;            // at the last look
  double BossHpLeft = 0;            // without what it has healed since

  StageEnd end;
  bool hasShownStars = false;  // also before the link was lost
  int Stars = 0;
  std::vector<int> Condition;           // which of the stars 1 to 3
  std::optional<double> PassStageTime;  // seconds, if the server has counted
  int OpenBoxNum = 1;
  Table MvpItem;
  Table TeamBoxOpen;  // member's uid -> {Pos, Item, OverlayTimes}
  Table TrialItemData;
};

// The stage that is being played. What the player has achieved in all of them, stageRecords.h has.
class clsStageMgr : public Module {
 public:
  // None, 0 and STAGE_NO_TYPE outside a stage.
  const StageRow* GetCurStageCfg() const { return m_Row; }
  int GetCurrentId() const;
  StageType GetStageType() const { return m_Type; }
  const Value& GetStageUid() const { return m_StageUid; }
  int GetDrama() const { return m_Drama; }  // the cut-scene that its win finishes

  // False if that run is under way already: then only the row changes.
  // Who is back over a new link goes on with the run under a new uid.
  bool Enter(const StageRow& row, const Value& StageUid, double Time, int Drama,
             bool isBack = false);
  void Leave(int StageId);

  StageRun run;

  // ---- What outlasts a run

  int LastStageId = 0;
  std::map<int, int> OldMerList;  // companion id -> its level before the fight
  struct DpsRange {
    int StageId;
    double MinDPS, MaxDPS;
  };
  std::optional<DpsRange> MeanHurtNumList;

  // What the stage drops, told before its run begins: items by id, and the cards to draw from by
  // their idx.
  struct Settlement {
    std::map<int, double> items;
    Table cards;
    std::optional<int> CardPos;  // the one that is won
    int SoldPos = 0;             // the one that was bought
    bool hasBoxes = false;       // the team has won some
  } settlement;

  std::string Rate;  // of the last trial, with one decimal
  int Kills = 0;

  void ClearData() override;

 private:
  const StageRow* m_Row = nullptr;
  StageType m_Type = STAGE_NO_TYPE;
  Value m_StageUid;
  int m_Drama = 0;
};

namespace stage {

clsStageMgr& InstMgr();

// Of the stage that is being played.
inline StageType Type() { return InstMgr().GetStageType(); }
inline const StageTraits& Traits() { return TraitsOf(Type()); }
bool IsCurStageLocal();
inline bool IsSyncPVPStage() { return Traits().isSyncPvp; }
inline bool IsAsyncArenaStage() { return Traits().isArenaLike; }
inline bool IsPVPStage() { return IsSyncPVPStage() || IsAsyncArenaStage(); }
inline bool IsDuoRenFuBen() { return Traits().isMultiPlayer; }
std::optional<clsStageMgr::DpsRange> GetCurMeanHurtNumData();

std::string GetStageName(int StageId);  // empty without a row

}  // namespace stage
