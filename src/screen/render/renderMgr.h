#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/module.h"
#include "host/scene/sceneNode.h"
#include "screen/render/postEffect.h"

// How the 3-D world gets on the screen: drawn into a target of its own size, passed through the
// screen effects that are on, and put out. Made before the launcher runs, for the whole run.
class RenderMgr : public Module {
 public:
  RenderMgr();

  // The screen effects, in the order in which the picture passes them.
  void EnableXray(bool on) { EnabledPost("Xray"_n, on); }  // for the ghost view
  void EnableBloom(bool on) { EnabledPost("Bloom"_n, on); }
  void EnableDistort(bool on);  // stays on where the device needs it
  void EnableCameraSpeedup(bool on) { EnabledPost("CameraSpeedup"_n, on); }
  void EnableScreenGray(bool on) { EnabledPost("ScreenGray"_n, on); }
  void EnableCameraDepthBlur(bool on) { EnabledPost("CameraDepthBlur"_n, on); }
  void EnabledPost(Name effect, bool on);
  // From where to where the depth blur grows, in the present world.
  void SetDepthInfo(double nearest, double farthest);

  // Dynamic shadows.
  void AddDynamicShadowNode(const Ref<SceneNode>& node) { node->hints.castsShadow = true; }
  void RemoveDynamicShadowNode(const Ref<SceneNode>& node) { node->hints.castsShadow = false; }
  void EnableShadow();
  void DisableShadow();
  void OpenDynamicShadowDepthWrite(bool on);
  // A closer shadow camera that looks from the origin to a point.
  void DefineDynamicShadowCamera(const Vec3& lookAt, std::optional<Vec3> sunDirection = {});
  void UndefineDynamicShadowCamera();

  void ScreenShot3D(const std::string& path);  // without widgets
  void Recreate(double scale);                 // size of the 3-D picture against the design space
  void SetEffectLevel(double level = 0);       // 0 = low, 1 = middle, above = high

 private:
  void MakeTargets(double scale);
  void RebuildChain();

  double m_Scale = 0;
  Hold<Texture> m_Color;
  Render::Stage* m_Output = nullptr;
  std::vector<PostEffect> m_Effects;
};

RenderMgr& renderMgr();
