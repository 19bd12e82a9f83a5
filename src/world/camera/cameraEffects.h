#pragma once

#include "host/scene/effect.h"

class AnimEvent;
class clsSceneObj;

// Puts an effect on the camera's line of sight.
void PlaceBeforeCamera(const Ref<Effect>& effect, double distance = 600);

// What the hero plays in front of the camera: the weather, and what its animations ask for.
class CameraEffects {
 public:
  explicit CameraEffects(clsSceneObj& owner) : m_Owner(owner) {}

  void CheckSceneCameraEffect();  // the weather anew, as scene and settings now want it
  void UpdateSceneCameraEffect() {
    if (m_SceneCameraEffect) PlaceBeforeCamera(m_SceneCameraEffect);
  }
  void OnCameraEffect(const AnimEvent& data);
  void Clear();

 private:
  clsSceneObj& m_Owner;
  Ref<Effect> m_SceneCameraEffect, m_ActCameraEffect;
};
