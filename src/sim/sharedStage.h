#pragma once

#include <map>
#include <optional>

#include "record/item/reward.h"
#include "sim/simFighter.h"
#include "sim/simStage.h"

struct SecretKeyRow;
struct TriggerRow;

// One run through a stage that several clients play together, in its first scene. They run the
// fighters, each its own hero and one of them the monsters; this passes on what they do, keeps
// health, deaths and buffs, and decides the result.
class SharedStage {
 public:
  // A closed one is for those whom the server puts in.
  SharedStage(const StageRow& row, const Id<SceneFile>& scene, double firstUid, bool isClosed);
  virtual ~SharedStage() = default;

  const StageRow& Row() const { return m_Row; }
  const SimScene& Scene() const { return m_Scene; }

  // What has brought a team here. Nothing where anybody may come.
  struct Errand {
    Value leader = {};
    const SecretKeyRow* key = nullptr;  // of the time realm: it makes the monsters stronger
    int adventure = 0;                  // the companion who needs help
  } errand;
  // What falls, told as to a client that runs a stage. All who win it have the same.
  void SetDrops(const Table& told, const Rewards& all);
  const Rewards& Drops() const { return m_Drops; }
  bool IsOpen() const;  // to anybody: it is undecided, and its map has an entry left

  // ---- Players

  // Also one that has been away: its client builds the scene anew.
  virtual void Join(const Table& role, const Viewer& viewer);
  // They fight for their player, whose client runs them, and step out with it. Who has been away
  // brings back those that still stood.
  void BringCompanions(ObjUid player, const std::vector<Table>& lineUp);
  void StepOut(ObjUid player);  // its link is lost, and its place is kept
  // Its client rests, as on a phone that rings, though the link stays open. Not if it is alone.
  bool Sleeps(ObjUid player) const;
  bool IsUp(ObjUid player) const { return m_Fighters.at(player).IsAlive(); }
  int CountUp() const;  // players
  // Others fight on, and who has closed the game may still join them.
  virtual bool IsWorthReturning(ObjUid player) const;
  ObjUid Best() const;  // the player who has dealt most
  virtual void Leave(ObjUid player);

  bool MayRevive(ObjUid player) const;
  void Revive(ObjUid player);
  int StarsOf(ObjUid player) const;     // 0 unless the stage is won
  double DealtBy(ObjUid player) const;  // with its companions

  // ---- Its course

  void Step();
  // False for a request that is not its own. What the sender has no right to is ignored.
  virtual bool Answer(ObjUid sender, Name request, const Args& fields);

 protected:
  struct Member {
    Table object;
    Viewer viewer;                            // none while it is away
    std::int64_t sleepsFrom = 0;              // ms, unless it is heard of before
    Table coolDowns = {};                     // by skill
    double dealt = 0, taken = 0, healed = 0;  // with its companions
    int revivals = 0;
    std::vector<Table> companions = {};
  };
  struct Trap {
    Value Uid;
    const TriggerRow* row;
    Vec2 place;
    Value Owner;
    int SkillId;
    double since;  // seconds
  };
  struct Verdict {
    bool isWon;
    double time;
    bool isTold = false;
  };

  double Seconds() const;
  void TellScene(ObjUid player, bool isBack);
  virtual void TellTimeLimit(const Viewer& viewer) const;
  void HandOver(ObjUid leaver);
  void HandBack(ObjUid player);
  template <class Fits>
  void GiveTo(ObjUid player, Fits fits);
  void Settle();
  virtual void Judge();
  virtual bool IsFighting() const { return !m_Verdict; }  // else no blow counts
  virtual bool IsResting() const { return false; }        // then no buff goes on
  void TellVerdict(ObjUid player) const;
  Table ConditionsOf(ObjUid player) const;

  SimFighter* FighterOf(const Value& Uid);  // or none
  bool IsCompanion(ObjUid uid) const;       // also one whose player is away
  Member* PlayerBehind(const Value& Uid);   // itself, or the one whom it accompanies; or none
  void Strengthen(Table monster) const;
  void NoteAwake(ObjUid sender, Name request);
  bool Runs(ObjUid sender, const Value& Uid) const;
  virtual bool MayActFor(ObjUid sender, const Value& Uid) const;
  virtual bool MayTellLoss(ObjUid sender, const Value& target, const Value& attacker,
                           double amount);
  void Relay(ObjUid sender, Name message, const Args& fields) const;

  // Requests.
  void NotePlace(ObjUid sender, const Args& fields);
  void NoteCoolDown(ObjUid sender, const Args& fields);
  void RelayCast(ObjUid sender, const Args& fields);
  void RelayCommands(ObjUid sender, const Args& fields);
  void TakeLosses(ObjUid sender, const Args& fields);
  void RelayNumber(ObjUid sender, const Value& loss) const;
  void TakeHeal(ObjUid sender, const Args& fields);
  void AddBuff(ObjUid sender, const Args& fields);
  void DelBuff(ObjUid sender, const Args& fields);
  void CreateMonster(ObjUid sender, const Args& fields);
  void CreateTrap(ObjUid sender, const Args& fields);
  void StepTraps();
  void StartFight(ObjUid sender, const Args& fields);
  void DestroyMonster(ObjUid sender, const Args& fields);
  void RemoveMonster(ObjUid sender, const Args& fields);
  void TellProgress(ObjUid sender, const Args& fields);
  void TellProgress(const Member& member) const;

  const StageRow& m_Row;
  const bool m_IsClosed;
  const SceneFile& m_File;
  SimScene m_Scene;
  SimStage m_Rules;
  std::map<ObjUid, Member> m_Members;
  SimFighter::All m_Fighters;  // a monster's from the first word about it
  std::vector<Trap> m_Traps;
  Rewards m_Drops;
  ObjUid m_Controller = 0;

  const std::int64_t m_StartMs;
  const double m_StartTime;  // game clock
  double m_LastUp = 0;       // seconds: when a player last stood
  std::optional<Verdict> m_Verdict;
  int m_ToldProgress = 0;
};
