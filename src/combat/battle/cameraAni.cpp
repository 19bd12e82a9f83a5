#include "combat/battle/cameraAni.h"

#include "base/client.h"
#include "combat/battle/combatScene.h"

// LATER(hud): the way there, over the frames. The camera is put at its goal at once.

void CameraAni::CameraAniTo(double Distance, double Height, double Radian, int /*Duration*/,
                            std::optional<Vec3> ParallelOffset, bool /*CameraAniMode*/) {
  m_Scene.SetCamera(Distance, Height, Radian);
  if (ParallelOffset) host().camera.SetParallelOffset(*ParallelOffset);
}

void CameraAni::StopCameraAniTo() {}
void CameraAni::OnCameraAniUpdate() {}
