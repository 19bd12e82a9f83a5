/*
 * Keeps two effects before the hero's camera: a looping one for the scene, chosen anew by
 * CheckSceneCameraEffect, and one that an animation cue asks for. UpdateSceneCameraEffect puts
 * only the first back in its place; the other is placed once, when its cue comes.
 */
#include "world/camera/cameraEffects.h"

#include "screen/scene/base3DScene.h"
#include "screen/view/settingDataMgr.h"
#include "world/object/clsSceneObj.h"

void PlaceBeforeCamera(const Ref<Effect>& effect, double distance) {
  if (effect) effect->SetPosition(host().camera.Eye() + host().camera.Forward() * distance);
}

void CameraEffects::CheckSceneCameraEffect() {
  std::exchange(m_SceneCameraEffect, nullptr)->Detach();
  // The old effect has been given up by now, so each return below leaves the scene without one.
  const clsBase3DScene* const scene = m_Owner.GetCurScene();
  const int weather = scene ? scene->m_CameraEffId.Int() : 0;
  if (weather <= 0 || !settingDataMgr().IsOpenWeather()) return;
  m_SceneCameraEffect = m_Owner.PlayEffect(weather, {.IsLoop = true});
  UpdateSceneCameraEffect();
}

void CameraEffects::OnCameraEffect(const AnimEvent& data) {
  const std::optional<int> EffectId = data.Int(1);
  const std::optional<double> distance = data.Number(2);
  if (!EffectId || !distance || !m_Owner.IsHero()) return;
  m_ActCameraEffect = m_Owner.PlayEffect(*EffectId);
  PlaceBeforeCamera(m_ActCameraEffect, *distance);
}

void CameraEffects::Clear() {
  std::exchange(m_SceneCameraEffect, nullptr)->Detach();
  std::exchange(m_ActCameraEffect, nullptr)->Detach();
}
