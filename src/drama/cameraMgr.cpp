#include "drama/cameraMgr.h"

#include "base/client.h"
#include "base/const.h"
#include "core/math.h"
#include "drama/actors.h"
#include "screen/scene/base3DScene.h"
#include "world/object/clsSceneObj.h"

// ---- Whose the camera is

void clsCameraMgr::BeginDrama() {
  Camera& camera = host().camera;
  if (camera.GetFollow()) m_PreFollowNode = camera.GetFollow();
  m_PreCameraOffset = camera.GetOffset();
  m_PreCameraParallelOffset = camera.GetParallelOffset();
  m_Angles.R = 0;
  camera.SetFollow(nullptr);
  m_bUsingDramaCamera = true;
}

void clsCameraMgr::EndDrama(bool bindHero) {
  host().camera.Cut();
  if (!std::exchange(m_bUsingDramaCamera, false)) return;
  StopMoves();
  clsBase3DScene* const scene = Cur3DScene();
  const clsSceneObj* const hero = BoundHero();
  if (!scene || (hero && hero->bindCamera.IsBound())) return;
  scene->SetCamera({}, {}, {});
  host().camera.SetOffset(m_PreCameraOffset);
  host().camera.SetParallelOffset(m_PreCameraParallelOffset);
  if (!bindHero) return;
  if (!m_PreFollowNode && hero) m_PreFollowNode = hero->GetEntity();
  host().camera.SetFollow(std::exchange(m_PreFollowNode, nullptr));
}

// ---- Where it looks

ViewAngles clsCameraMgr::GetCurCameraAngle(bool NoUseCache) {
  if (m_HasAngles && !NoUseCache) return m_Angles;
  const Vec3 eye = host().camera.Eye(), target = host().camera.Target();
  m_CurViewDistance = math::distance3(eye, target);
  ViewAngles angles = AnglesBetween(eye, target);
  angles.R = m_Angles.R;
  if (!NoUseCache) {
    m_Angles = angles;
    m_HasAngles = true;
  }
  return angles;
}

Vec3 clsCameraMgr::GetPosByName(Name TargetName, const Vec3& Offset) {
  const clsSceneObj* const actor = FindActor(TargetName);
  return actor ? actor->GetPosition() + Offset : Offset;
}

void clsCameraMgr::LookAt(const Vec3& SrcPos, const Vec3& DstPos) {
  host().camera.LookAt(SrcPos, DstPos, RolledUp(SrcPos, DstPos, m_Angles.R));
}

// ---- Cuts

void clsCameraMgr::SetSubject(Name TargetName) {
  const clsSceneObj* const actor = FindActor(TargetName);
  host().camera.Cut(actor ? actor->GetEntity() : nullptr);
}

void clsCameraMgr::CameraUpdateTo1(const ViewAngles& angles, double ViewDistance,
                                   const Vec3& TargetPos, Name TargetName) {
  const Vec3 target = GetPosByName(TargetName, TargetPos);
  CameraUpdateTo3(target - ViewDirection(angles) * ViewDistance, angles, ViewDistance);
  SetSubject(TargetName);
}

void clsCameraMgr::CameraUpdateTo2(const Vec3& SrcPos, const Vec3& TargetPos, Name TargetName,
                                   double RAngle) {
  m_Angles.R = RAngle;
  LookAt(SrcPos, GetPosByName(TargetName, TargetPos));
  SetSubject(TargetName);
}

void clsCameraMgr::CameraUpdateTo3(const Vec3& SrcPos, const ViewAngles& angles,
                                   double ViewDistance) {
  m_Angles = angles;
  m_HasAngles = true;
  m_CurViewDistance = ViewDistance;
  LookAt(SrcPos, SrcPos + ViewDirection(angles) * ViewDistance);
  host().camera.Cut();
}

void clsCameraMgr::CameraUpdateTo4(ViewAngles angles, double ViewDistance, Name TargetName,
                                   Name SocketName) {
  Vec3 offset;
  if (const clsSceneObj* const actor = FindActor(TargetName)) {
    angles.H += actor->GetRotationY() * 180 / Const::PI;
    const Ref<SceneNode> socket = actor->GetEntity()->Child(SocketName);
    if (socket) offset = socket->WorldPosition() - actor->GetPosition();
  }
  CameraUpdateTo1(angles, ViewDistance, offset, TargetName);
}

// ---- Moves

void clsCameraMgr::CameraTranslateTo(const Goal& goal, double Time, OnArrival Callback) {
  const Vec3 eye = host().camera.Eye();
  const ViewAngles now = GetCurCameraAngle();
  CameraPath path;
  path.frames = std::max(Time, 1.0);
  path.MoveTo(eye, goal.EndPos.value_or(eye), Time);
  const auto turn = [Time](std::optional<AxisGlide>& glide, double from, std::optional<double> to) {
    if (to) glide = {*to, (*to - from) / Time};
  };
  turn(path.H, now.H, goal.H);
  turn(path.V, now.V, goal.V);
  turn(path.R, now.R, goal.R);
  Start(kTranslate, path, std::move(Callback));
}

void clsCameraMgr::CameraMove(const std::optional<Vec3>& EndPos, double Speed, const Turns& turns,
                              const std::optional<Vec3>& TargetPos, OnArrival Callback) {
  const Vec3 eye = host().camera.Eye();
  CameraPath path = Turning(turns);
  path.TargetPos = TargetPos;
  if (EndPos) path.MoveTo(eye, *EndPos, math::distance3(eye, *EndPos) / Speed);
  Start(kStraight, path, std::move(Callback));
}

void clsCameraMgr::CameraViewRotate(const Turns& turns, OnArrival Callback) {
  Start(kView, Turning(turns), std::move(Callback));
}

void clsCameraMgr::CameraRotate(Turn turn, const Vec3& Center, const std::optional<Vec3>& TargetPos,
                                OnArrival Callback) {
  CameraPath path;
  path.TargetPos = TargetPos;
  path.orbit.emplace(Center, host().camera.Eye(), host().camera.Up(),
                     AxisGlide{turn.amount, turn.speed}, false);
  Start(kOrbit, path, std::move(Callback));
}

void clsCameraMgr::CameraHorizontalRotate(Turn turn, const Vec3& Center,
                                          const std::optional<Vec3>& TargetPos,
                                          OnArrival Callback) {
  const double roll = math::Radians(m_Angles.R);
  CameraPath path;
  path.TargetPos = TargetPos;
  path.Up = {0, std::cos(roll), std::sin(roll)};
  path.orbit.emplace(Center, host().camera.Eye(), *path.Up, AxisGlide{turn.amount, turn.speed},
                     true);
  Start(kLevelOrbit, path, std::move(Callback));
}

CameraPath clsCameraMgr::Turning(const Turns& turns) {
  const ViewAngles now = GetCurCameraAngle();
  CameraPath path;
  const auto steer = [](std::optional<AxisGlide>& glide, double from, const Turn& by) {
    if (by.amount != 0) glide = {from + by.amount, by.speed};
  };
  steer(path.H, now.H, turns.H);
  steer(path.V, now.V, turns.V);
  steer(path.R, now.R, turns.R);
  return path;
}

void clsCameraMgr::Start(Kind kind, CameraPath path, OnArrival Callback) {
  GetCurCameraAngle();
  host().time.Remove(m_Timers[kind]);
  m_Timers[kind] = host().time.Call(
      Const::FPS_TIME, true, [this, kind, path, done = std::move(Callback)]() mutable {
        Vec3 eye = host().camera.Eye();
        const bool hasArrived = path.Step(eye, m_Angles);
        const Vec3 target =
            path.TargetPos.value_or(eye + ViewDirection(m_Angles) * m_CurViewDistance);
        path.Up ? host().camera.LookAt(eye, target, *path.Up) : LookAt(eye, target);
        if (!hasArrived) return;
        host().time.Remove(std::exchange(m_Timers[kind], 0));
        if (done) done();
      });
}

void clsCameraMgr::StopMoves() {
  for (int& timer : m_Timers) host().time.Remove(std::exchange(timer, 0));
}
