#pragma once

#include <functional>
#include <vector>

#include "combat/battle/stage/sceneFile.h"
#include "sim/simScene.h"

class SpawnAreas;

// The gates, guide points, goals and shrines of a scene.
class SimTriggers {
 public:
  using GiveBuff = std::function<void(int BuffId)>;

  SimTriggers(SimScene& scene, const SceneFile& file, SpawnAreas& areas);

  // A player stands there. A shrine gives its buff to the first who reaches it, and is gone.
  void OnAoiCheck(const Vec2& place, const GiveBuff& giveBuff);
  bool Step();  // opens and shuts the gates whose time has come; whether a trap has shut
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

  bool IsShut(const SceneFile::Trigger& row) const;

  SimScene& m_Scene;
  SpawnAreas& m_Areas;
  std::vector<Trigger> m_Triggers;
};
