#include "world/camera/cameraBlend.h"

#include <algorithm>
#include <cmath>

#include "base/const.h"
#include "base/setting.h"
#include "core/math.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/sceneKinds.h"
#include "world/object/clsSceneObj.h"

namespace {

constexpr int kBlendFrames = 9;
constexpr int kMainBlendFrames = 60;

double BlendShare(int count, int maxCount) {
  return count >= maxCount ? 1 : static_cast<double>(count) / maxCount;
}

double GhostShare() { return CONST()["CAMERA_GHOST_DIST_PER"_n].Number(); }

}  // namespace

// ---- Starting

bool CameraBlend::CanStart() const {
  return m_Owner.GetCurScene() && m_Owner.IsHero() && !m_Owner.bindCamera.IsBound();
}

// One that is under way is aimed anew and counts on.
void CameraBlend::Start(Channel& channel, double from, double to, int frames) {
  const int count = m_OnAniCameraUpdate && channel.own ? channel.own->count : 1;
  channel = {from, to, Count{count, count + frames}};
  m_OnAniCameraUpdate = true;
}

void CameraBlend::StartMain(int frames) {
  m_ResetCamCount = m_OnAniCameraUpdate ? std::max(m_ResetCamCount, 1) : 1;
  m_ResetCamMaxCount = m_ResetCamCount + frames;
  m_OnAniCameraUpdate = true;
}

double CameraBlend::BaseDistance() const {
  const clsBase3DScene& scene = *m_Owner.GetCurScene();
  return m_Owner.IsRanged() ? scene.m_CameraRangeDistance : scene.m_CameraMeleeDistance;
}

Vec3 CameraBlend::UsualPOffset() const { return m_Owner.IsRanged() ? Vec3{50, -50, 0} : Vec3(); }

void CameraBlend::ChangeCameraDistance(double Percent, Frames frames) {
  if (!CanStart()) return;
  const clsBase3DScene& scene = *m_Owner.GetCurScene();
  const double factor = Percent * scene.m_CurPercent;
  Start(m_Dist, scene.GetCameraDistance(),
        BaseDistance() * (scene.IsInGhostView() ? GhostShare() : 1) * factor,
        frames.value_or(m_ResetCamRadDoMaxCount.value_or(kBlendFrames)));
  const double lookedAt = host().camera.GetOffset().y;
  ChangeCameraHeight((scene.m_CameraDefaultHeight - lookedAt) * factor + lookedAt, frames);
}

void CameraBlend::ChangeCameraHeight(double Height, Frames frames) {
  if (!CanStart()) return;
  Start(m_Height, m_Owner.GetCurScene()->GetCameraHeight(), Height, frames.value_or(kBlendFrames));
}

void CameraBlend::ChangeCameraRad(double Yaw, Frames frames) {
  if (!CanStart()) return;
  Start(m_Rad, m_Owner.GetCurScene()->GetCameraRadian(), Yaw, frames.value_or(kBlendFrames));
  m_ResetCamRadDoMaxCount = frames;
}

void CameraBlend::ChangeCameraPOffset(const Vec3& StartOffset, const Vec3& TargetOffset) {
  if (!CanStart()) return;
  m_ResetCamStPOffset = StartOffset;
  m_TargetCamPOffset = TargetOffset;
  StartMain(kBlendFrames);
}

void CameraBlend::ChangeCameraFov(double StartFov, double TargetFov, Frames frames) {
  if (!CanStart()) return;
  m_Fov = {StartFov, TargetFov};
  StartMain(frames.value_or(kBlendFrames));
}

// ---- The frame

// Gives how far the channel has come. `now` is its value, if it has one.
double CameraBlend::Advance(Channel& channel, double mainShare, std::optional<double>& now) {
  if (!channel.start || !channel.target) return mainShare;
  const double share =
      channel.own ? BlendShare(channel.own->count++, channel.own->maxCount) : mainShare;
  now = std::lerp(*channel.start, *channel.target, share);
  if (share == 1) channel = {};
  return share;
}

void CameraBlend::Step() {
  clsBase3DScene* const scene = m_Owner.GetCurScene();
  if (!scene) return;
  const double main = BlendShare(m_ResetCamCount++, m_ResetCamMaxCount.value_or(kMainBlendFrames));
  if (m_TargetCamRadFlag && m_Rad.start) {
    const double turn = math::RelativeRad(*m_Rad.start, m_Owner.GetRotationY());
    m_Rad.target = *m_Rad.start + (std::abs(turn) > 0.01 ? turn : 0);
  }
  std::optional<double> distance, height, yaw, fov;
  const double least =
      std::min({main, Advance(m_Dist, main, distance), Advance(m_Height, main, height),
                Advance(m_Rad, main, yaw), Advance(m_Fov, main, fov)});
  if (fov) host().camera.SetFov(*fov);
  scene->SetCamera(distance, height, yaw);
  if (m_ResetCamStPOffset) {
    host().camera.SetParallelOffset(
        math::Lerp(*m_ResetCamStPOffset, m_TargetCamPOffset.value_or(UsualPOffset()), main));
  }
  if (least == 1) Finish();
}

// ---- Ending

void CameraBlend::SetTargetCamRadFlag(bool on) {
  if (m_TargetCamRadFlag && !on && !m_Rad.own) m_Rad.target.reset();  // it came from the flag
  m_TargetCamRadFlag = on;
}

void CameraBlend::ResetAllCamCount() {
  m_ResetCamRadDoMaxCount.reset();
  m_Dist.own = m_Height.own = m_Rad.own = std::nullopt;
}

void CameraBlend::StopAllAniCamera() {
  m_OnAniCameraUpdate = m_TargetCamRadFlag = false;
  m_Dist.target = m_Height.target = m_Rad.target = std::nullopt;
  ResetAllCamCount();
}

void CameraBlend::Finish() {
  StopAllAniCamera();
  m_Dist = m_Height = m_Rad = m_Fov = {};
  m_ResetCamStPOffset = m_TargetCamPOffset = std::nullopt;
  m_ResetCamMaxCount.reset();
}

// ---- For animations

void CameraBlend::OnAniCameraHeight(const AnimEvent& data) {
  const std::optional<double> change = data.Number(1);
  if (!change || !CanStart()) return;
  ChangeCameraHeight(m_Owner.GetCurScene()->GetCameraHeight() + *change, data.Int(2));
}

void CameraBlend::OnAniCameraRad(const AnimEvent& data) {
  constexpr double kWidestFacing = Const::PI_2 + 0.04;
  const std::optional<double> degrees = data.Number(1);
  if (!degrees || !CanStart()) return;
  const double now = m_Owner.GetCurScene()->GetCameraRadian();
  const double toBehind = math::RelativeRad(now, m_Owner.GetRotationY());
  if (data.IsOn(3) && std::abs(toBehind) > kWidestFacing) return;
  ChangeCameraRad(now + (*degrees == -1 ? toBehind : math::Radians(*degrees)), data.Int(2));
  m_InAniCameraRadChange = true;
}

void CameraBlend::OnActionComplete() {
  const clsBase3DScene* const scene = m_Owner.GetCurScene();
  if (!scene || !scene->GetKind().isBattle || !m_Owner.IsHero()) return;
  if (TraitsOf(m_Owner.GetState()).changesWeapon) return;

  const double usual =
      BaseDistance() * (scene->IsInGhostView() ? GhostShare() : scene->m_CurPercent);
  const bool isOnItsWay = m_OnAniCameraUpdate && m_Dist.target == usual;
  if (scene->GetCameraDistance() != usual && !isOnItsWay) ChangeCameraDistance(1);
  if (!std::exchange(m_InAniCameraRadChange, false)) return;
  m_Rad.target.reset();
  m_TargetCamRadFlag = false;
}

void CameraBlend::RecordCamInfo() {
  const clsBase3DScene& scene = *m_Owner.GetCurScene();
  if (!m_Dist.target) m_Dist.target = scene.GetCameraDistance();
  if (!m_Height.target) m_Height.target = scene.GetCameraHeight();
  m_OnAniCameraUpdate = false;
}

void CameraBlend::ReturnAtOnce() {
  m_Owner.GetCurScene()->SetCamera(m_Dist.target, m_Height.target, m_Owner.GetRotationY());
  host().camera.SetParallelOffset(UsualPOffset());
  Finish();
}

void CameraBlend::ReturnFrom(const Framing& shot) {
  m_OnAniCameraUpdate = true;
  m_Dist.start = shot.distance;
  m_Height.start = shot.height;
  m_Rad.start = shot.yaw;
  m_ResetCamStPOffset = shot.parallelOffset;
  m_ResetCamCount = 1;
  m_ResetCamMaxCount = kBlendFrames;
  ResetAllCamCount();
  m_Owner.GetCurScene()->SetCamera(shot.distance, shot.height, shot.yaw);
  host().camera.SetParallelOffset(shot.parallelOffset);
}
