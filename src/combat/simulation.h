#pragma once

#include <optional>
#include <vector>

#include "core/table.h"
#include "core/vec.h"
#include "screen/scene/sceneObj.h"
#include "screen/scene/services.h"

struct StageRow;

// A monster that a fighter calls up, or whom a cut-scene brings in.
struct Summon {
  int Id = 0;
  Vec2 place;       // x and z
  double Face = 0;  // degrees
  int MissionLv = 1;
  Name StartAnim;
  ObjUid Owner = 0;
  bool IsOwnerDieDel = false;
  Name Alias;  // by which a cut-scene finds it
};

// Who calls up the monsters of a spawn area, and of how many of its entries.
struct AreaCall {
  std::optional<int> RandomNum;  // none = all
  ObjUid Owner = 0;
  bool IsOwnerDieDel = false;
};

// The stars of a cleared stage: which of its conditions 1 to 3 are met.
using StarConditions = std::vector<int>;

// All that the fight asks of the simulation of the game server. Health and buffs live on the
// fighters; the simulation knows who is there and runs the stage's rules. It answers through the
// handlers of the server's messages, before the call returns. Outside local play it only hands out
// uids and keeps what it is told.
class Simulation : public SceneVM {
 public:
  // ---- Objects

  ObjUid NewUid() { return ToObjUid(AllocSceneObjUid()); }
  virtual ObjUid CreateMonsterById(const Summon& summon) = 0;  // 0 outside local play
  virtual ObjUid AddNpc(const Summon& npc) = 0;                // likewise
  virtual void CleanNpc(int Id) = 0;                           // all of that row
  virtual void CleanMonster(int Id) = 0;
  virtual ObjUid CreateTrap(int TriggerId, const Vec2& place, ObjUid Owner, int SkillId) = 0;
  // They come with the next step. False if the scene has no such area.
  virtual bool AddMonsterByAreaId(int AreaId, const AreaCall& call = {}) = 0;

  // ---- What has befallen a fighter. A uid that the simulation does not know is ignored.

  virtual void OnHpChange(ObjUid Uid, double Hp, double MaxHp) = 0;
  virtual void OnNoHp(ObjUid Uid) = 0;           // it counts as beaten, once
  virtual void CreateDropItems(ObjUid Uid) = 0;  // what it carries falls to the ground
  // Its death is over: it is beaten, and unless it is a player it leaves the scene.
  virtual void OnObjDie(ObjUid Uid) = 0;

  // Whether the server leaves that hook of a buff to the client that runs its owner.
  virtual bool LeavesToClients(int BuffId, Name hook) const = 0;

  // ---- The stage

  virtual void OnObjEnter(const StageRow& stage, int Level, bool isReentry) = 0;
  virtual void SwitchScene(const StageRow& stage, int Level) = 0;  // to its next part
  virtual void Step() = 0;                                         // one frame of the battle
  virtual void FinishStage() = 0;                                  // as won
  virtual void ResetStage() = 0;
  virtual StarConditions StarGet(double Time) const = 0;  // seconds that the stage took

  // ---- What the server has told of the stage to come

  struct Rank {
    int Section = -1;
    int Rank = 0;
  };
  Rank rank;
  // {HeroInfo = {Level, Name, UseMid}, MercenaryInfo = list of {Id, Counts = what it has grown by},
  // also of the hero's own, TempAttrs = the buffs of what he wears, by id, with their parameters};
  // none = that of the stage's row
  Value opponent;
  // Lists of {ItemId, Count}: what the monsters share, and what the last one leaves.
  Table MonsterDrop, BossDrop;
};

Simulation& simulation();
