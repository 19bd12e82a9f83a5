#pragma once

#include <optional>

#include "core/vec.h"

class clsCombatScene;

// Moves the battle's camera to a new distance, height and yaw over a number of frames.
class CameraAni {
 public:
  explicit CameraAni(clsCombatScene& scene) : m_Scene(scene) {}

  // While one with a mode runs, one without is ignored.
  void CameraAniTo(double Distance, double Height, double Radian, int Duration,
                   std::optional<Vec3> ParallelOffset = {}, bool CameraAniMode = false);
  void StopCameraAniTo();
  void OnCameraAniUpdate();

 private:
  clsCombatScene& m_Scene;
};
