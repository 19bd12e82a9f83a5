#pragma once

#include <map>
#include <string>
#include <vector>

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
  struct Report {  // of a fight
    double time;
    std::string text;
  };
  const std::vector<Report>& GetBattleMessages() const { return told.reports; }  // in their order

  void SetChallengeMosntId(int id) { told.ChallengeMosntId = id; }
  int GetChallengeMosntId() const override { return told.ChallengeMosntId; }
  bool IsBattleOn() const override { return told.battle.status == kRunning; }
  Name GetCurLevelByUid(ObjUid Uid) const override;
  Name GetFactionIconImagePath(const Value& ZhenYingUid) const override;

  static std::string NameOf(int faction);

  void ClearData() override { told = {}; }

 private:
  struct FoughtBattle {
    explicit FoughtBattle(const Value& record);

    double time = 0;
    Sides scores;
    double ownScore;
  };

  void AddReport(const Table& list);
  bool HasRoom(int faction) const { return told.mayJoin == 0 || told.mayJoin == faction; }
  void ShowFaction(clsCompBaseUI& view);
  void ShowOwn(clsCompBaseUI& view) const;
  void ShowWeekRanks(clsCompBaseUI& view) const;
  void ShowBattles(clsCompBaseUI& view) const;
  void ShowSignUp(clsCompBaseUI& view);

  struct Told {
    int zhenying = 0, position = 0, weekReward = 0;
    int mayJoin = 0;         // the only faction that has room; 0 = both have
    int rewardPosition = 0;  // of the week that is to be paid
    double contri = 0, win = 0, fail = 0, killp = 0, killm = 0;
    double exp = 0;  // all that the hero has ever contributed
    int rank = 0;    // that this makes him
    int fightCount = 0, page = 1;
    Table weekRanks;
    double ownRank = 0;
    std::vector<FoughtBattle> ownBattles, battles;  // of this week, the latest first
    double battlesAt = 0;
    bool showsBattles = false;  // in place of the ranks

    Sides signedUp;
    int isSignUp = 0, isWait = 0;
    double overtime = 0;  // when the running battle ends

    Battle battle;
    Sides players, scores, endScores;
    OwnFigures figures;
    double FighterMerId = 0;
    Table MerInfos;
    std::map<int, Table> scoreRanks, endRanks;  // by page
    std::vector<Report> reports;                // of the battle
    int ChallengeMosntId = 0;
  } told;
};

clsFactionDataMgr& FactionDataMgr();
