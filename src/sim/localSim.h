#pragma once

#include <optional>

#include "screen/scene/services.h"
#include "sim/simScene.h"

// The simulation's front within the client, for what is played without the server. Its answers
// reach their handlers before the request returns.
class LocalSim : public SceneVM {
 public:
  LocalSim();

  void EnterScene(const Value& SceneId) override;
  void LeaveScene() override;
  void Answer(Name request, const Args& fields) override;

  Value AllocSceneObjUid() override { return Scene().AllocSceneObjUid(); }
  Table CreatePlayerByTypeId(int TypeId, const Table& Oci) override;
  void AddSceneObj(double X, double Y, const Table& object) override;
  void SetReborn() override { m_IsReborn = true; }
  bool IsReborn() const { return m_IsReborn; }

  SimScene& Scene();  // the one that the client shows

 private:
  void StartStage(const Value& StageId);
  void PlaceHeroForDrama(const Value& DramaId);
  void Move(const Value& Uid, const Vec2& place);
  double NextSceneUid();

  bool m_IsReborn = false;
  int m_Scenes = 0;  // so far
  std::optional<SimScene> m_Scene;
};
