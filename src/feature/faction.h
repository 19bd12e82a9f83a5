#pragma once

#include <map>
#include <string>

#include "combat/services.h"

class clsCompBaseUI;

// Angels and demons: what the server has told of the hero's faction and of the battle between the
// two. Who fights in it is in the lobby, which follows the same messages.
class clsFactionDataMgr : public FactionService {
 public:
  clsFactionDataMgr();

  enum : int { AngelFactionID = 1, DemonFactionID = 2 };
  enum Status { kNoBattle = 0, kSoon = 2, kRunning = 3, kOver = 4 };

  static constexpr int kWeekRewardReady = 1;

  // A number of each side.
  struct Sides {
    Sides() = default;
    explicit Sides(const Value& list);  // of { id, score } or { id, count }

    double angels = 0, demons = 0;
  };
  struct Battle {
    int status = kNoBattle;
    double starttime = 0, endtime = 0;  // of that status
  };
  struct OwnFigures {
    double kill_people = 0, kill_monster = 0, kill_people_score = 0, kill_monster_score = 0;
    double be_kill = 0, be_kill_score = 0, all_score = 0;
    double re_live_time = 0;  // when the hero may fight again
  };

  const Battle& GetBattleStatusData() const { return told.battle; }
  const Sides& GetIntegralData() const { return told.scores; }
  const Sides& GetScenePlayerInfo() const { return told.players; }
  const Sides& GetEndIntegral() const { return told.endScores; }
  const OwnFigures& GetIntegralInfo() const { return told.figures; }
  bool NeedsOtherCompanion() const;  // the one that the hero fights with has fallen
  const Table& GetMerInfos() const { return told.MerInfos; }  // a list of { uid, hp, relive_time }
  const Table& GetScoreRanks(int page) { return told.scoreRanks[page]; }
  const Table& GetEndRanks(int page) { return told.endRanks[page]; }
  const std::string& GetBattleMessage() const { return told.report; }  // of the last fight

  void SetChallengeMosntId(int id) { told.ChallengeMosntId = id; }
  int GetChallengeMosntId() const override { return told.ChallengeMosntId; }
  Name GetFactionIconImagePath(const Value& ZhenYingUid) const override;

  static std::string NameOf(int faction);

  void ClearData() override { told = {}; }

 private:
  void AddReport(const Table& list);
  void ShowFaction(clsCompBaseUI& view);
  void ShowSignUp(clsCompBaseUI& view);

  struct Told {
    int zhenying = 0, position = 0, weekReward = 0;
    int rewardPosition = 0;  // of the week that is to be paid
    double contri = 0, win = 0, fail = 0, killp = 0, killm = 0;
    int fightCount = 0, page = 1;
    Table weekRanks;
    double ownRank = 0;

    Sides signedUp;
    int isSignUp = 0, isWait = 0;

    Battle battle;
    Sides players, scores, endScores;
    OwnFigures figures;
    double FighterMerId = 0;
    Table MerInfos;
    std::map<int, Table> scoreRanks, endRanks;  // by page
    std::string report;
    int ChallengeMosntId = 0;
  } told;
};

clsFactionDataMgr& FactionDataMgr();
