// The camera of a 3-D scene.

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/client.h"
#include "base/const.h"
#include "base/setting.h"
#include "host/gui/buttons.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/sceneKinds.h"
#include "screen/widget/compBaseUI.h"

void clsBase3DScene::ResetCameraArgs() {
  const Value& tuning = CONST();
  m_IsCameraFree = true;
  m_IsCameraFixed = false;
  m_StageCamera = false;
  m_CameraMeleeDistance = tuning["CAMERA_MELEE_DIST"_n].Number();
  m_CameraRangeDistance = tuning["CAMERA_RANGE_DIST"_n].Number();
  m_CameraDefaultHeight = tuning["CAMERA_MELEE_HEIGHT"_n].Number();
  m_CameraDefaultFov = tuning["CAMERA_DEFAULT_FOV"_n].Number(60);
  m_CameraDefaultRadian.reset();
  m_Camera2DArgs = m_Camera3DArgs = {m_CameraMeleeDistance, m_CameraDefaultHeight};
}

void clsBase3DScene::SetCamera(Maybe Distance, Maybe Height, Maybe Radian) {
  if (Distance) SetCameraDistance(*Distance);
  if (Height) {
    const bool isRanged = m_Hero && m_Hero->GetWeaponType() == "远程"_n;
    const double low = CONST()["CAMERA_MIN_HEIGHT"_n].Number(-500);
    const double high =
        CONST()[isRanged ? "CAMERA_RANGE_MAX_HEIGHT"_n : "CAMERA_MELEE_MAX_HEIGHT"_n].Number();
    SetCameraHeight(std::clamp(*Height, low, high));
  }
  if (Radian) SetCameraRadian(*Radian);
  Vec3 offset = m_CameraSrcArgOffset;
  if (Distance || Radian) {
    offset.x = std::sin(GetCameraRadian()) * GetCameraDistance();
    offset.z = std::cos(GetCameraRadian()) * GetCameraDistance();
  }
  if (Height) offset.y = GetCameraHeight();
  SetCameraSrcArgOffset(offset);
  host().camera.SetInfo(GetCameraDistance(), GetCameraHeight(), GetCameraRadian());
  if (m_Hero && m_Hero->GetFollowCamera() && m_Hero->GetHp() > 0) {
    m_Hero->SetRotationY(GetCameraRadian());
  }
}

void clsBase3DScene::SetCameraSrcArgOffset(const Vec3& Offset) {
  m_CameraSrcArgOffset = Offset;
  const Name event = "CameraSrcArgOffset"_n;
  if (HasSubscriber(event)) DispatchEvent(event, {Offset.ToList()});
}

void clsBase3DScene::SetCameraFree(bool IsFree, bool Force) {
  if (!GetKind().isBattle || (!Force && IsFree == m_IsCameraFree)) return;
  m_IsCameraFree = IsFree;
  const CameraArgs& args = IsFree ? m_Camera3DArgs : m_Camera2DArgs;
  if (IsFree && !Force && m_Hero) {
    m_Hero->ChangeCameraDistance(args.distance / m_CameraMeleeDistance);
    m_Hero->ChangeCameraHeight(args.height);
  } else {
    SetCamera(args.distance, args.height, m_CameraDefaultRadian);
  }
  m_CameraMeleeDistance = args.distance;
  m_CameraDefaultHeight = args.height;
  if (m_BaseUI) m_BaseUI->GetCompsByName<CheckButton>("ShotBtn"_n)->SetCheck(IsFree);
}

void clsBase3DScene::ResetHeroCamera() {
  constexpr double kNear = 0.5, kStep = 0.1;
  if (!m_Hero) return;
  const double way = math::RelativeRad(GetCameraRadian(), m_Hero->GetRotationY());
  if (std::abs(way) <= kNear) return;
  CreateTimer("ResetHeroCamera"_n, Const::FPS_TIME, true, [this, step = std::copysign(kStep, way)] {
    if (!m_Hero) return CancelResetHeroCamera();
    const double rest = math::RelativeRad(GetCameraRadian(), m_Hero->GetRotationY());
    const bool isLast = std::abs(rest) <= kStep;
    SetCamera({}, {}, GetCameraRadian() + (isLast ? rest : step));
    if (isLast) CancelResetHeroCamera();
  });
}

void clsBase3DScene::LookAhead() {
  const bool isFree = !m_IsCameraFixed && (m_IsCameraFree || GetKind().slidesRaiseCamera);
  const bool isHeld = !m_Hero || m_Hero->IsInAniCamera() || GetLockEnemy();
  if (isFree && !isHeld && !HasTimer("ResetHeroCamera"_n)) ResetHeroCamera();
}

void clsBase3DScene::AdjustHeroCamera(double StepRad, bool NeedRadPercent, Maybe FixCount,
                                      int DoCount, Maybe MaxRad) {
  const auto canTurn = [this] {
    return m_Hero && !m_Hero->IsInAniCamera() && !m_Hero->GetFollowCamera() && !GetLockEnemy();
  };
  // Gives whether it has turned anything.
  const auto step = [=, this, most = MaxRad.value_or(std::numbers::pi / 2)] {
    const double way = math::RelativeRad(GetCameraRadian(), m_Hero->GetRotationY());
    if (std::abs(way) <= StepRad || std::abs(way) > most + StepRad) return false;
    double turn = StepRad;
    if (NeedRadPercent) {
      const double share = std::abs(way / most);
      turn *= share > 1 ? 2 - share : share;
    }
    if (FixCount) turn *= std::clamp(*FixCount / 15 - 1, 0.0, 3.0) / 3 * 2;
    if (turn <= 0) return false;
    SetCamera({}, {}, GetCameraRadian() + std::copysign(turn, way));
    return true;
  };
  const Name timer = "DoAdjustCamera"_n;
  RemoveTimer(timer);
  if (DoCount < 2) {
    if (canTurn()) step();
    return;
  }
  // The count begins at 1: one turn fewer than asked for.
  CreateTimer(timer, Const::FPS_TIME, true, [=, this, count = 1]() mutable {
    if (!canTurn() || (step() && ++count == DoCount)) RemoveTimer(timer);
  });
}

void clsBase3DScene::OnSlide(const Args& points) {
  constexpr double kRadianAPixel = 0.0045, kHeightAPixel = 2;
  const bool aims = GetKind().isBattle && m_Hero && m_Hero->GetWeaponType() == "远程"_n;
  const bool raises = GetKind().slidesRaiseCamera || aims;
  if (!aims && (m_IsCameraFixed || (!m_IsCameraFree && !raises))) return;
  if (m_Hero && m_Hero->GetThornState() != 0) return;
  const double right = points[2].Number() - points[0].Number();
  const double down = points[3].Number() - points[1].Number();
  const bool isLocked = GetLockEnemy().Alive();
  SetCamera({}, raises ? Maybe(GetCameraHeight() + down * kHeightAPixel) : Maybe(),
            isLocked ? Maybe() : Maybe(GetCameraRadian() + right * kRadianAPixel));
  if (m_Hero) m_Hero->OnCameraSlide();
  if (isLocked || aims) UpdateLockOffset();
}
