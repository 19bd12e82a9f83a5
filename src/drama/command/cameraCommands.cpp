// The cut-scene camera.

#include "core/math.h"
#include "drama/command/dramaStep.h"
#include "drama/dramaPlayer.h"
#include "screen/scene/base3DScene.h"
#include "world/object/clsSceneObj.h"

namespace {

constexpr double kDistance = clsCameraMgr::DefulatViewDistance;

void TakeCamera(DramaStep& step) {
  step.player.camera.BeginDrama();
  step.done();
}

void GiveCamera(DramaStep& step) {
  step.player.camera.EndDrama();
  step.done();
}

void AllowActionCamera(DramaStep& step) {
  step.player.AllowBindCamera(true);
  step.done();
}

void ForbidActionCamera(DramaStep& step) {
  step.player.AllowBindCamera(false);
  step.done();
}

// ---- Cuts

void CutToTarget(DramaStep& step, double H, double V, double R, double ViewDistance, Vec3 TargetPos,
                 Name TargetName) {
  if (!step.isSkipped) {
    step.player.camera.CameraUpdateTo1({H, V, R}, ViewDistance, TargetPos, TargetName);
  }
  step.done();
}

void CutBetween(DramaStep& step, Vec3 SrcPos, Vec3 TargetPos, Name TargetName, double R) {
  if (!step.isSkipped) step.player.camera.CameraUpdateTo2(SrcPos, TargetPos, TargetName, R);
  step.done();
}

void CutFrom(DramaStep& step, Vec3 SrcPos, double H, double V, double R, double ViewDistance) {
  if (!step.isSkipped) step.player.camera.CameraUpdateTo3(SrcPos, {H, V, R}, ViewDistance);
  step.done();
}

void CutToSocket(DramaStep& step, double H, double V, double R, double ViewDistance,
                 Name TargetName, Name SocketName) {
  if (!step.isSkipped) {
    step.player.camera.CameraUpdateTo4({H, V, R}, ViewDistance, TargetName, SocketName);
  }
  step.done();
}

// It may be the last picture, so a skip shows it too.
void CutForGood(DramaStep& step, Vec3 SrcPos, double H, double V, double R, double ViewDistance,
                bool isKept) {
  if (isKept) step.player.KeepCamera();
  step.player.camera.CameraUpdateTo3(SrcPos, {H, V, R}, ViewDistance);
  step.done();
}

// ---- Moves

clsCameraMgr::Turn TurnOf(const Vec2& amountAndSpeed) {
  return {amountAndSpeed.x, amountAndSpeed.y};
}

// None unless the file names a point or an actor.
std::optional<Vec3> LookPoint(const std::optional<Vec3>& TargetPos, Name TargetName) {
  if (!TargetPos && TargetName.Empty()) return {};
  return clsCameraMgr::GetPosByName(TargetName, TargetPos.value_or(Vec3()));
}

void Translate(DramaStep& step, std::optional<Vec3> EndPos, std::optional<double> H,
               std::optional<double> V, std::optional<double> R, double Time) {
  if (step.isSkipped) return step.done();
  step.player.camera.CameraTranslateTo({EndPos, H, V, R}, Time, step.done);
}

void MoveStraight(DramaStep& step, std::optional<Vec3> EndPos, double Speed, Vec2 H, Vec2 V, Vec2 R,
                  std::optional<Vec3> TargetPos, Name TargetName) {
  if (step.isSkipped) return step.done();
  step.player.camera.CameraMove(EndPos, Speed, {TurnOf(H), TurnOf(V), TurnOf(R)},
                                LookPoint(TargetPos, TargetName), step.done);
}

void RotateView(DramaStep& step, Vec2 H, Vec2 V, Vec2 R) {
  if (step.isSkipped) return step.done();
  step.player.camera.CameraViewRotate({TurnOf(H), TurnOf(V), TurnOf(R)}, step.done);
}

template <auto kMove>
void Orbit(DramaStep& step, Vec2 angle, Vec3 Center, Name CenterTargetName,
           std::optional<Vec3> TargetPos, Name TargetName) {
  if (step.isSkipped) return step.done();
  (step.player.camera.*kMove)(TurnOf(angle), clsCameraMgr::GetPosByName(CenterTargetName, Center),
                              LookPoint(TargetPos, TargetName), step.done);
}

// The game's own camera glides on from where it stands.
void GameCameraRot(DramaStep& step, double HAngle, double Height) {
  clsBase3DScene* const scene = Cur3DScene();
  clsSceneObj* const hero = BoundHero();
  if (scene && hero) {
    step.player.camera.EndDrama();
    hero->cameraBlend.ChangeCameraRad(scene->GetCameraRadian() + math::Radians(HAngle));
    hero->cameraBlend.ChangeCameraHeight(scene->GetCameraHeight() + Height);
  }
  step.done();
}

}  // namespace

void AddCameraCommands(RuleBook<DramaStep>& book) {
  const Value origin = Table::List({0, 0, 0}), still = Table::List({0, 0});
  book.Add<TakeCamera>("开始使用剧情镜头");
  book.Add<GiveCamera>("停止使用剧情镜头");
  book.Add<AllowActionCamera>("允许动作镜头");
  book.Add<ForbidActionCamera>("取消动作镜头");
  book.Add<CutToTarget>("镜头切换到1", {0, 0, 0, kDistance, origin, ""});
  book.Add<CutBetween>("镜头切换到2", {origin, origin, "", 0});
  book.Add<CutFrom>("镜头切换到3", {origin, 0, 0, 0, kDistance});
  book.Add<CutToSocket>("镜头切换到4", {0, 0, 0, kDistance, "", ""});
  book.Add<CutForGood>("镜头切换到5", {origin, 0, 0, 0, kDistance, false});
  book.Add<Translate>("相机变换到", {{}, {}, {}, {}, 1});
  book.Add<MoveStraight>("镜头直线运动", {{}, 1, still, still, still, {}, ""});
  book.Add<RotateView>("镜头视角转动", {still, still, still});
  book.Add<Orbit<&clsCameraMgr::CameraRotate>>("镜头旋转运动", {still, origin, "", {}, ""});
  book.Add<Orbit<&clsCameraMgr::CameraHorizontalRotate>>("镜头水平旋转运动",
                                                         {still, origin, "", {}, ""});
  book.Add<GameCameraRot>("游戏镜头旋转", {0, 0});
}
