#pragma once

#include <vector>

#include "combat/battle/stage/sceneFile.h"
#include "sim/simScene.h"

class SpawnAreas;

// The gates, guide points and goals of a scene.
class SimTriggers {
 public:
  SimTriggers(SimScene& scene, const SceneFile& file, SpawnAreas& areas);

  void OnAoiCheck(const Vec2& place);          // a player stands there
  void Step();                                 // opens the gates whose time has come
  void TellGuide(const Viewer& viewer) const;  // how far the way has been gone, and what is shut

  bool HasGoal() const;
  bool AreGoalsReached() const;

 private:
  struct Trigger {
    const SceneFile::Trigger* row;
    Value Uid;  // of what stands there
    bool isShut;
    bool isReached = false;
  };

  SimScene& m_Scene;
  SpawnAreas& m_Areas;
  std::vector<Trigger> m_Triggers;
};
