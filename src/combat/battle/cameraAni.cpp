#include "combat/battle/cameraAni.h"

#include "base/client.h"
#include "base/const.h"
#include "base/setting.h"
#include "combat/battle/combatScene.h"
#include "core/math.h"
#include "screen/render/renderMgr.h"

void CameraAni::CameraAniTo(double Distance, double Height, double Radian, int Duration,
                            std::optional<Vec3> ParallelOffset, bool CameraAniMode) {
  if (m_Glide && m_Glide->hasMode && !CameraAniMode) return;
  if (ParallelOffset) m_CameraPOffset = ParallelOffset;
  m_Glide = {GetPose(),
             {Distance, Height, Radian},
             m_Scene.GetTotalFrame(),
             std::max(Duration, 1),
             CameraAniMode};
}

void CameraAni::StopCameraAniTo() {
  if (m_Glide && m_CameraPOffset) {
    const aiming::CameraPose& goal = m_Glide->goal;
    m_Scene.SetCamera(goal.distance, goal.height, m_Scene.GetCameraRadian());
    host().camera.SetParallelOffset(*m_CameraPOffset);
  }
  Reset();
}

void CameraAni::OnCameraAniUpdate() {
  if (!m_Glide) return;
  const Glide glide = *m_Glide;
  const int step = m_Scene.GetTotalFrame() - glide.StartFrame + 1;
  const auto pose = aiming::GlideStep(glide.start, glide.goal, GetPose(), step, glide.Duration);
  m_Scene.SetCamera(pose.distance, pose.height, pose.yaw);
  if (m_CameraPOffset) {
    const double share = static_cast<double>(step) / glide.Duration;
    Camera& camera = host().camera;
    camera.SetParallelOffset(math::Lerp(camera.GetParallelOffset(), *m_CameraPOffset, share));
  }
  if (step >= glide.Duration) Reset();
}

double CameraAni::GetGoalDistance() const {
  return m_Glide ? m_Glide->goal.distance : m_Scene.GetCameraDistance();
}

aiming::CameraPose CameraAni::GetPose() const {
  return {m_Scene.GetCameraDistance(), m_Scene.GetCameraHeight(), m_Scene.GetCameraRadian()};
}

void CameraAni::PlayEnterFovChange() {
  constexpr int kFrames = 10;
  renderMgr().EnableCameraSpeedup(true);
  m_Scene.GetHero()->ChangeCameraFov(CONST()["CAMERA_SWITCH_FOV"_n].Number(),
                                     CONST()["CAMERA_DEFAULT_FOV"_n].Number());
  Node& root = *m_Scene.GetUiParent();
  root.StopActions();
  root.RunAction(action::Sequence({action::Delay(kFrames * Const::FPS_TIME),
                                   action::Call([] { renderMgr().EnableCameraSpeedup(false); })}));
}

void CameraAni::Reset() {
  m_Glide.reset();
  m_CameraPOffset.reset();
}
