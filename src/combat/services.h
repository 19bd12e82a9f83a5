#pragma once

#include <map>
#include <optional>
#include <vector>

#include "base/module.h"
#include "combat/battle/stage/stageType.h"
#include "core/closure.h"
#include "core/table.h"
#include "screen/scene/sceneObj.h"

// What the fight asks of the features above it. By itself a service knows of nothing and waits
// for nothing; the feature installs its own with Client::Provide. Cut-scenes have theirs in
// screen/scene/services.h.
//
// What stages only have to tell, they raise on UserMgr():
//
//   event                    values              for
//   AddNPCMemberIntoStage    stage id            teams: the hired members are to enter
//   CreateInviteNPCInfos     -                   teams: new candidates are to be drawn
//   KickNPCMember            -                   teams: all hired members go
//   LeaveTeam                -                   teams
//   SetAdventureIndex        index               teams: the adventure of a new room
//   NeedShowView             a view call         it is to open again back in the city
//   SweepStage               stage id            items: the player wants its rewards at once
//   UpdateSource             -                   items: where to get them may have changed

class TeamService : public Module {
 public:
  virtual std::vector<ObjUid> GetMemberUids() const { return {}; }
  virtual std::string GetMemberName(ObjUid /*Uid*/) const { return {}; }
  // Of the team's room; 0 = not known yet. UserMgr() raises "RefreshTeamData" when they change.
  virtual int GetStageId() const { return 0; }
  virtual int GetCurTeamKeyId() const { return 0; }  // that opens its secret stage
  virtual bool IsCanAutoFight(int /*KeyId*/) const { return false; }
  virtual Table GetExtraInfo() const { return {}; }  // a list of {Key, Value}
};

class ChatService : public Module {
 public:
  virtual void Open(int /*Channel*/) {}  // its view
  virtual void SetChannel(int /*Channel*/) {}
  virtual void SendMsg() {}  // what is typed there
};

class GuildService : public Module {
 public:
  virtual Value GetSpyGuildPvpInfo() const { return {}; }      // as Simulation::opponent has it
  virtual std::vector<int> GetEmbattle() const { return {}; }  // ids of the hero's line-up
};

// The boss that the hero's guild fights, as its client begins the next fight.
class GuildBossService : public Module {
 public:
  virtual int GetBossId() const { return 0; }        // the monster that it is; 0 = none
  virtual Table GetBossExtra() const { return {}; }  // a list of { counter, value }
  virtual double GetBossHp() const { return 0; }     // what earlier fights have left of it
};

// What earlier fights of a kind have left of the hero's companions, in percent of their health. Who
// has fallen there has none: the line-up greys him, and the next such fight begins without him.
class Wounds : public Module {
 public:
  using Left = Closure<double(int companion)>;

  void Follow(StageType type, Left left) { m_Left[type] = std::move(left); }
  double LeftOf(StageType type, int companion) const;  // 100 where wounds heal at once

 private:
  std::map<StageType, Left> m_Left;
};

// The gems of a character's god body.
class GodBodyService : public Module {
 public:
  virtual double GetPassiveValue(ObjUid /*Uid*/, int /*ItemId*/) const { return 0; }

  std::map<ObjUid, Table> StoneSpecialEffect;  // by player, as the server has told them
};

// The ladder of the arena.
class LadderService : public Module {
 public:
  // As Simulation::opponent has it, or nothing.
  virtual Value GetAhtleticsDataByRankId(int /*Section*/, int /*Rank*/) const { return {}; }

  // Before the duel and after it. A lower rank is a better one.
  struct ArenaRanks {
    int OldRank = -1;  // -1 = none
    std::optional<int> DareRankId;
    int OldSection = 0, Section = 0, DareSectionId = 0;
  };
  virtual std::optional<ArenaRanks> GetArenaRanks() const { return {}; }
  virtual void ShowAthleticsShareUI(int /*Rank*/, int /*Section*/) {}
};

class ExplorationService : public Module {
 public:
  struct Exploration {
    int MapId = 0, ProgressCount = 0;
    int SceneId = 15001;  // of the board, and where the hero stands on it
    double X = 0, Y = 0;
  };
  virtual Exploration GetExploration() const { return {}; }
  virtual double AtStake() const { return 0; }  // coins, that a lost fight takes
};

class FactionService : public Module {
 public:
  virtual int GetChallengeMosntId() const { return 0; }  // that the hero fights; 0 = none
  virtual bool IsBattleOn() const { return false; }
  // The pictures of a player's rank in its faction and of a faction's emblem; empty = none.
  virtual Name GetCurLevelByUid(ObjUid /*Uid*/) const { return {}; }
  virtual Name GetFactionIconImagePath(const Value& /*ZhenYingUid*/) const { return {}; }
};

TeamService& teamService();
ChatService& chatService();
GuildService& guild();
GuildBossService& guildBoss();
Wounds& wounds();
GodBodyService& godBodyService();
LadderService& ladder();
ExplorationService& exploration();
FactionService& factions();
