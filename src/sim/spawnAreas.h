#pragma once

#include <vector>

#include "combat/battle/stage/sceneFile.h"
#include "combat/simulation.h"
#include "core/closure.h"

// The fights and waves of a scene: when each begins, when its monsters come, and when it is
// cleared. Times are seconds since the scene began.
class SpawnAreas {
 public:
  // What it tells while it steps.
  struct News {
    Closure<void(const SceneFile::Area&)> onBegin;
    // Makes a monster that nobody knows of yet, and gives its uid.
    Closure<ObjUid(const SceneFile::Monster&, const AreaCall&)> spawn;
  };

  // `more` come beside those of the scene.
  SpawnAreas(const SceneFile& file, const std::vector<SceneFile::Monster>& more, News news);

  void Step(double now);
  bool Call(int AreaId, const AreaCall& call);  // anew, whatever it waits for

  void OnReached(int trigger);
  void OnHpChange(int MonsterId, double percent);
  void OnBeaten(ObjUid Uid);

  bool AreCleared(const std::vector<int>& AreaIds) const;
  bool IsAnyBegun(const std::vector<int>& AreaIds) const;
  bool AreAllCleared() const;  // that come without a call
  bool HasFights() const;      // of that kind
  int MonstersLeft() const;    // of those that they wait for, also the ones still to come

 private:
  struct Area {
    const SceneFile::Area* row;
    bool isReached, isBelow;
    std::optional<double> dueAt = {};
    enum class State { Waiting, Running, Cleared } state = State::Waiting;
  };
  struct Ball {
    const SceneFile::Monster* row;
    int timesLeft;
    bool isRunning = false;
    double nextAt = 0;
    AreaCall call = {};
    std::vector<ObjUid> alive = {};
  };

  bool IsDue(Area& area, double now) const;
  std::vector<Ball*> BallsOf(const Area& area);
  void Begin(Area& area, const std::vector<Ball*>& balls, const AreaCall& call);
  void Spawn(Ball& ball, double now);
  bool IsBeaten(const Area& area) const;

  const SceneFile& m_File;
  News m_News;
  std::vector<Area> m_Areas;
  std::vector<Ball> m_Balls;
};
