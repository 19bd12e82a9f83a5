#pragma once

#include <optional>

#include "base/keyedTimers.h"
#include "combat/simulation.h"
#include "core/closure.h"
#include "sim/localStage.h"
#include "sim/localTraps.h"
#include "sim/simScene.h"

// The simulation's front within the client, for what is played without the server. Its answers
// reach their handlers before the request returns.
class LocalSim : public Simulation {
 public:
  LocalSim();

  void EnterScene(const Value& SceneId) override;
  void LeaveScene() override;
  void Answer(Name request, const Args& fields) override;

  Value AllocSceneObjUid() override { return Scene().AllocSceneObjUid(); }
  Table CreatePlayerByTypeId(int TypeId, const Table& Oci) override;
  void AddSceneObj(double X, double Y, const Table& object) override;
  ObjUid CreateMonsterById(const Summon& summon) override;
  ObjUid AddNpc(const Summon& npc) override;
  void CleanNpc(int Id) override { Clean("Npc", Id); }
  void CleanMonster(int Id) override { Clean("Monster", Id); }
  ObjUid CreateTrap(int TriggerId, const Vec2& place, ObjUid Owner, int SkillId) override;
  bool AddMonsterByAreaId(int AreaId, const AreaCall& call) override;

  void OnHpChange(ObjUid Uid, double Hp, double MaxHp) override;
  void OnNoHp(ObjUid Uid) override;
  void CreateDropItems(ObjUid Uid) override;
  void OnObjDie(ObjUid Uid) override;
  void SetReborn() override;

  bool LeavesToClients(int BuffId, Name hook) const override;

  void OnObjEnter(const StageRow& stage, int Level, bool isReentry) override;
  void SwitchScene(const StageRow& stage, int Level) override;
  void Step() override;
  void FinishStage() override;
  void ResetStage() override;
  StarConditions StarGet(double Time) const override;

  void ClearData() override;

  SimScene& Scene();  // the one that the client shows

 private:
  bool IsPlaying() const;
  void Clean(Name Kind, int Id);
  SimStage* Part() const { return m_Stage ? m_Stage->Part() : nullptr; }
  void StartStage(const Value& StageId, const Value& DramaId);
  void GoToNextPart(int SceneId);
  void Travel(int SceneId, Closure<void()> onArrival);
  void PlaceHeroForDrama(const Value& DramaId);
  double NextSceneUid();

  int m_Scenes = 0;  // so far
  std::optional<SimScene> m_Scene;
  std::optional<LocalStage> m_Stage;
  LocalTraps m_Traps;
  Closure<void()> m_OnArrival;  // in the next scene
  KeyedTimers m_Timers;
};
