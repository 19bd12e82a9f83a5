#pragma once

#include <optional>

#include "host/scene/effect.h"

class AnimEvent;
class clsSceneObj;

// A shot from the model's socket "camera" to its socket "tcamera" until the animation ends, perhaps
// with a cover in place of the scene.
class BindCamera {
 public:
  explicit BindCamera(clsSceneObj& owner) : m_Owner(owner) {}

  void InitBindCamera();  // makes the covers, once
  void OnBindCamera(const AnimEvent& data);
  void ResetBindCamera();
  bool IsBound() const { return m_BindCamera; }
  void Step();
  void OnLeaveWorld();

  bool m_BindCameraFix = false;  // the camera stays where it is

 private:
  void Aim();
  void ShowCover();
  void HideCover();
  void HideScene(bool IsHide);

  clsSceneObj& m_Owner;
  bool m_BindCamera = false;
  bool m_BindCameraNoBlock = false;                      // the eye may pass through walls
  Ref<Effect> m_BindCameraModel, m_BindCameraModelHeji;  // the covers: usual, and of a joint skill
  Ref<Effect> m_BindCameraEffect;                        // the flash of the usual one
  std::optional<bool> m_OrgTerrain;                      // whether it showed, while it is hidden
};
