/*
 * Moves the camera or a fighter's body away from rest and back for a number of frames. Swings
 * turns a frame number into a distance; CameraShake holds the one running camera shake, and
 * clsCameraShakeComp starts it and steps it from its own OnUpdate. A second camera shake is
 * refused until the first has ended, whereas a new body shake starts over. Since the starter
 * drives the camera shake, it has to end it when it leaves the world.
 */
#include "combat/indicator/shake.h"

#include <cmath>

#include "base/client.h"
#include "base/const.h"
#include "base/setting.h"
#include "screen/scene/services.h"
#include "world/object/clsSceneObj.h"
#include "world/object/ground.h"

Swings Swings::OfCamera(double ShakeDist, double ShakeUTime, int ShakeCount) {
  static constexpr double ShakeRate[] = {1, 0.5, -1, 1};
  if (ShakeDist <= 0 || ShakeUTime <= 0 || ShakeCount <= 0) return {};
  // The cast cuts off fractions. A time of 27 frames with 2 swings gives 6.75, so 6 frames to a
  // peak and 24 in all; less than one frame to a peak gives no shake.
  const double halfFrames = ShakeUTime / Const::FPS_UTIME / 2 / ShakeCount;
  return {ShakeDist, static_cast<int>(halfFrames), ShakeCount, ShakeRate};
}

Swings Swings::OfBody() {
  static constexpr double kOneSide[] = {1};
  const int count = CONST()["SHAKE_TIMES"_n].Int(3);
  if (count <= 0) return {};
  // With 3 swings and 10 frames, 10 / 6 is cut to 1, so the shake lasts 6 frames and peaks at
  // frames 1, 3 and 5.
  return {CONST()["SHAKE_DIST"_n].Number(5), CONST()["SHAKE_FRAME"_n].Int(10) / (2 * count), count,
          kOneSide};
}

// Needs halfFrames above 0, which callers ensure by checking Frames() first. With halfFrames 6 and
// the camera's rates, frame 3 gives half the distance, frame 6 all of it, frame 12 none, and frame
// 18, the peak of the second swing, half again.
double Swings::At(int frame) const {
  const int swing = frame / (2 * halfFrames);
  const int fromRest = halfFrames - std::abs(frame % (2 * halfFrames) - halfFrames);
  return distance * rates[swing % rates.size()] * fromRest / halfFrames;
}

// ---- The camera

CameraShake& cameraShake() { return Client::Current().Get<CameraShake>(); }

void CameraShake::Start(const clsBaseComp& starter, const Swings& swings) {
  if (m_Starter || swings.Frames() <= 0) return;
  m_Starter = &starter;
  m_Swings = swings;
  m_Frame = 0;
  m_OrgCameraOffset = host().camera.GetOffset();
}

void CameraShake::Step() {
  const double shift = m_Swings.At(++m_Frame);
  if (host().camera.GetFollow()) {
    host().camera.SetOffset(m_OrgCameraOffset + Vec3{shift, shift, shift});
  } else if (!drama().IsPlaying()) {
    MoveLooseCamera(shift);
  }
  // The last frame has a shift of 0, so the camera is back at rest before the shake is given up.
  if (m_Frame >= m_Swings.Frames()) ResetCamera();
}

// Sideways and upwards. The offset of the following camera has no part in it, or every shake would
// leave this one higher.
void CameraShake::MoveLooseCamera(double shift) {
  Camera& camera = host().camera;
  // The view is taken once per shake and each shift is added to it, not to the shifted view, so
  // the shifts do not pile up.
  if (!m_OrgView) m_OrgView = {camera.Eye(), camera.Target()};
  const Vec3 by = (StepTowards(camera.Rotation().y + Const::PI / 2) + Vec3{0, 1, 0}) * shift;
  camera.LookAt(m_OrgView->eye + by, m_OrgView->target + by, camera.Up());
}

void CameraShake::ResetCamera() {
  if (!std::exchange(m_Starter, nullptr)) return;
  host().camera.SetOffset(m_OrgCameraOffset);
  m_OrgView.reset();
}

// ---- The fighter

void clsCameraShakeComp::DoShakeCamera(double ShakeDist, double ShakeUTime, int ShakeCount) {
  if (!m_CtrlObj.IsInWorld() || !BoundHero()) return;
  cameraShake().Start(*this, Swings::OfCamera(ShakeDist, ShakeUTime, ShakeCount));
  m_Stop = false;
}

void clsCameraShakeComp::DoShakeBody() {
  if (!m_CtrlObj.IsInWorld()) return;
  m_Body = Swings::OfBody();
  m_BodyFrame = 0;
  m_Stop = false;
}

void clsCameraShakeComp::ShakeBodyUpdate() {
  const double shift = m_Body.At(++m_BodyFrame);
  m_CtrlObj.GetEntity()->SetOffset({shift, 0, shift});
}

void clsCameraShakeComp::OnUpdate() {
  // Both are read before the steps, so the component stops at the update after the last step. This
  // also puts it back to sleep if its camera shake was refused.
  const bool shakesBody = m_BodyFrame < m_Body.Frames(), shakesCamera = cameraShake().IsOf(*this);
  if (shakesBody) ShakeBodyUpdate();
  if (shakesCamera) cameraShake().Step();
  m_Stop = !shakesBody && !shakesCamera;
}

void clsCameraShakeComp::OnLeaveWorld() {
  // Nobody else would step this shake, and Start would go on refusing new ones.
  if (cameraShake().IsOf(*this)) cameraShake().ResetCamera();
  m_Body = {};
  m_CtrlObj.GetEntity()->SetOffset({});
}
