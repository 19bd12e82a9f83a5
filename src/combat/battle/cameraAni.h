#pragma once

#include <optional>

#include "combat/battle/aiming.h"

class clsCombatScene;

// Moves the battle's camera to a new distance, height and yaw over a number of frames.
class CameraAni {
 public:
  explicit CameraAni(clsCombatScene& scene) : m_Scene(scene) {}

  // While one with a mode runs, one without is ignored.
  void CameraAniTo(double Distance, double Height, double Radian, int Duration,
                   std::optional<Vec3> ParallelOffset = {}, bool CameraAniMode = false);
  void StopCameraAniTo();  // one to or from the gun comes to its end, as nothing else brings it there
  void OnCameraAniUpdate();
  double GetGoalDistance() const;  // the present one while none runs

  void PlayEnterFovChange();  // the view narrows as a scene begins without a loading screen
  void Reset();

 private:
  struct Glide {
    aiming::CameraPose start, goal;
    int StartFrame, Duration;
    bool hasMode;
  };

  aiming::CameraPose GetPose() const;

  clsCombatScene& m_Scene;
  std::optional<Glide> m_Glide;
  std::optional<Vec3> m_CameraPOffset;
};
