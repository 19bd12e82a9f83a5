#include "world/camera/aniCamera.h"

#include <algorithm>
#include <cmath>

#include "core/math.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/services.h"
#include "world/object/battleHooks.h"
#include "world/object/clsSceneObj.h"
#include "world/object/ground.h"

namespace {

// What a key asks for. Every other number aims the camera directly.
enum CameraKeyMode { kBlendIntoShot = -1, kGlideBack = 2, kJumpBack = 3 };

Vec3 NotTooLow(Vec3 parallelOffset) {
  parallelOffset.y = std::max(parallelOffset.y, -190.0);
  return parallelOffset;
}

}  // namespace

Vec3 ParseCameraWorldPos(const Vec3& RelPoint, const Vec3& origin, double yaw) {
  const double sin = std::sin(yaw), cos = std::cos(yaw);
  return origin +
         Vec3{RelPoint.x * cos + RelPoint.z * sin, RelPoint.y, RelPoint.z * cos - RelPoint.x * sin};
}

// The follow camera looks at FollowPoint + CamOffset. It is turned and tilted to look the same way
// as the shot, and then shifted, sideways and up, until its eye is the shot's.
Framing ParseCameraInfoByPos(const Vec3& Eye, const Vec3& Target, const Vec3& CamOffset,
                             const Vec3& FollowPoint) {
  const double yaw = math::Point2Rotation(Target, Eye);
  const Vec3 back = StepTowards(yaw), right{-back.z, 0, back.x};
  const Vec3 eye = Eye - FollowPoint;
  const double run = GroundDistance(Eye, Target);
  const double height =
      run == 0 ? eye.y : CamOffset.y + math::dot(eye - CamOffset, back) / run * (Eye.y - Target.y);
  return {math::dot(eye, back), height, yaw, {math::dot(eye, right), eye.y - height, 0}};
}

// How things were at the first key of a shot, and where that key wants the camera.
struct AniCamera::Shot {
  int Count = 1;  // keys so far; through the first few the shot still turns with the hero
  Vec3 CamOffset;
  Vec3 CamOrgPos;
  double CamOrgRota = 0;
  Ref<clsSceneObj> LockEnemy;
  bool hadLock = false;
  Framing before, wanted;

  Vec3 ToWorld(const Vec3& point) const {
    return ParseCameraWorldPos(point, CamOrgPos, CamOrgRota);
  }
};

AniCamera::AniCamera(clsSceneObj& owner) : m_Owner(owner) {}

AniCamera::~AniCamera() = default;

void AniCamera::OnAniCamera(const Vec3& Src, const Vec3& Dst, int mode, double Percent) {
  constexpr int kTurningKeys = 5;
  if (!m_Owner.GetCurScene() || !m_Owner.IsHero()) return;
  m_AniCameraNotAllow |= !m_Owner.limit.IsAllow("DoAniCamera"_n);
  if (m_AniCameraNotAllow) return;

  Shot* const shot = m_AniCameraOrgInfo.get();
  if (mode == kBlendIntoShot) {
    if (!shot) {
      BeginShot(Src, Dst);
    } else if (shot->Count < kTurningKeys) {
      shot->CamOrgRota = m_Owner.GetRotationY();
      ++shot->Count;
    }
    return BlendIntoShot(Percent);
  }
  if (!shot) return;
  if (mode == kJumpBack) return ResetAniCamera(true);
  if (mode != kGlideBack) return Aim(Src, Dst);
  if (m_Owner.cameraBlend.IsRunning()) return;
  m_Owner.cameraBlend.SetTargetCamRadFlag(true);
  ResetAniCamera();
}

void AniCamera::BeginShot(const Vec3& Src, const Vec3& Dst) {
  const clsBase3DScene& scene = *m_Owner.GetCurScene();
  m_Owner.cameraBlend.RecordCamInfo();
  m_AniCameraOrgInfo = std::make_unique<Shot>();
  Shot& shot = *m_AniCameraOrgInfo;
  shot.CamOffset = host().camera.GetOffset();
  shot.CamOrgPos = m_Owner.GetPosition();
  shot.CamOrgRota = m_Owner.GetRotationY();
  shot.LockEnemy = m_Owner.targets.GetTargetEnemy();
  shot.hadLock = shot.LockEnemy.Alive();
  shot.before = {scene.GetCameraDistance(), scene.GetCameraHeight(), scene.GetCameraRadian(),
                 host().camera.GetParallelOffset()};
  shot.wanted =
      ParseCameraInfoByPos(shot.ToWorld(Src), shot.ToWorld(Dst), shot.CamOffset, shot.CamOrgPos);
}

void AniCamera::BlendIntoShot(double Percent) {
  const Framing &from = m_AniCameraOrgInfo->before, &to = m_AniCameraOrgInfo->wanted;
  m_Owner.GetCurScene()->SetCamera(std::lerp(from.distance, to.distance, Percent),
                                   std::lerp(from.height, to.height, Percent),
                                   from.yaw + math::RelativeRad(from.yaw, to.yaw) * Percent);
  host().camera.SetParallelOffset(
      NotTooLow(math::Lerp(from.parallelOffset, to.parallelOffset, Percent)));
}

void AniCamera::Aim(const Vec3& Src, const Vec3& Dst) {
  drama().SetFollowNode(nullptr);
  if (m_Owner.GetBattle() && m_Owner.targets.GetTargetEnemy()) {
    m_Owner.GetBattle()->SetLockEnemy(nullptr);
  }
  drama().LookAt(m_AniCameraOrgInfo->ToWorld(Src), m_AniCameraOrgInfo->ToWorld(Dst));
}

void AniCamera::ResetAniCamera(bool Force) {
  m_AniCameraNotAllow = false;
  const std::unique_ptr<Shot> shot = std::move(m_AniCameraOrgInfo);
  if (!shot || !m_Owner.GetCurScene() || !m_Owner.IsHero()) return;

  CameraBlend& blend = m_Owner.cameraBlend;
  if (BattleHooks* const battle = m_Owner.GetBattle(); battle && shot->hadLock) {
    blend.SetTargetCamRadFlag(false);
    if (shot->LockEnemy && shot->LockEnemy->GetHp() > 0) {
      battle->SetLockEnemy(shot->LockEnemy.Get());
    } else {
      battle->UpdateLockEnemy();
    }
  }
  if (Force) {
    blend.ReturnAtOnce();
  } else if (!blend.IsRunning()) {
    Framing now = ParseCameraInfoByPos(host().camera.Eye(), host().camera.Target(), shot->CamOffset,
                                       m_Owner.GetPosition());
    now.parallelOffset = NotTooLow(now.parallelOffset);
    blend.ReturnFrom(now);
  }
  drama().SetFollowNode(m_Owner.GetEntity());
}
