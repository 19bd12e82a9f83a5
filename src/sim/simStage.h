#pragma once

#include <vector>

#include "combat/battle/stage/stageRow.h"
#include "host/scene/walkGrid.h"
#include "sim/simTriggers.h"
#include "sim/spawnAreas.h"

// The rules of a stage in one of its scenes: who comes when, what they drop, and when all is done.
// It tells whoever watches the scene. Clock, result and rewards are its owner's.
class SimStage {
 public:
  struct Setup {
    const StageRow& stage;
    const SceneFile& file;
    bool isLastPart;
    int Level;
    Value ControlUid;  // the player whose client runs the monsters
    // Lists of {ItemId, Count}. What has fallen is taken out.
    Table MonsterDrop, BossDrop;
  };

  SimStage(SimScene& scene, const Setup& setup);

  // `now` is in seconds since it began. Whether a gate has shut behind a player.
  bool Step(double now);
  bool IsDone() const;    // never in a scene without anything to do
  int Fallen() const;     // how many of the monsters that have to
  int Progress() const;   // the same in percent

  void SetDrops(const Table& told);                                   // as c_drop_stage tells them
  void SetControlUid(const Value& Uid) { m_Setup.ControlUid = Uid; }  // for those to come
  void OnAoiCheck(const Vec2& place, const SimTriggers::GiveBuff& giveBuff) {
    m_Triggers.OnAoiCheck(place, giveBuff);
  }
  void TellState(const Viewer& viewer) const;  // to a client that has just entered
  bool AddMonsterByAreaId(int AreaId, const AreaCall& call) { return m_Areas.Call(AreaId, call); }
  void OnHpChange(ObjUid Uid, double percent);
  void OnNoHp(ObjUid Uid);
  void CreateDropItems(ObjUid Uid);

 private:
  ObjUid AddMonsterBall(const SceneFile::Monster& ball, const AreaCall& call);
  void CheckFinish(int MonsterId);
  void ChangeMusic();
  bool IsLastOfAll() const;  // whoever has just fallen
  Table TakeDrops();
  int TakeExp();

  SimScene& m_Scene;
  Setup m_Setup;
  const WalkGrid m_Grid;  // as the scene begins
  SpawnAreas m_Areas;
  SimTriggers m_Triggers;
  std::vector<Id<MonsterSheetRow>> m_WinMonsters;  // that still stand
  std::vector<Table> m_Newcomers;
  std::vector<std::string> m_Plays;  // that begin
  bool m_HasBoss = false;            // one stands, and his music is heard
  int m_Spawned = 0;
  int m_ExpShown = 0;
  const int m_Monsters;  // that have to fall
};
