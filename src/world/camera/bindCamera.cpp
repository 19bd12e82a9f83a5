#include "world/camera/bindCamera.h"

#include "core/math.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/services.h"
#include "world/object/clsSceneObj.h"

namespace {

constexpr int kCoverEffect = 10119, kJointCoverEffect = 10173;
constexpr int kCoverFlash = 10120, kCoverEndFlash = 10121;

// In front of a wall between the two, if the body can still be seen from there.
Vec3 EyeBeforeWalls(const Vec3& eye, const Vec3& target, const Vec3& body) {
  constexpr Vec3 kLift{0, 16, 0};
  const std::optional<SceneHit> hit = host().world.FullTest(target, eye - kLift);
  if (!hit) return eye;
  const Vec3 nearer = hit->point + kLift;
  return math::dot(body - nearer, target - nearer) >= 0 ? nearer : eye;
}

}  // namespace

void BindCamera::InitBindCamera() {
  if (m_BindCameraModel) return;
  m_BindCameraModel = m_Owner.PlayEffect(kCoverEffect, {.IsLoop = true});
  m_BindCameraModelHeji = m_Owner.PlayEffect(kJointCoverEffect, {.IsLoop = true});
  m_BindCameraModel->SetVisible(false);
  m_BindCameraModelHeji->SetVisible(false);
}

void BindCamera::OnBindCamera(const AnimEvent& data) {
  constexpr double kUsualFov = 40;
  const Ref<Model> model = m_Owner.GetEntity();
  model->hints.ignoresCameraClipping = true;
  if (!drama().AllowsBindCamera()) return;
  if (!model->Child("camera"_n) || !model->Child("tcamera"_n)) return;

  if (m_Owner.cameraBlend.IsRunning()) m_Owner.cameraBlend.StopAllAniCamera();
  drama().SetFollowNode(nullptr);
  host().camera.Cut(model);
  host().camera.SetFov(data.Number(3).value_or(kUsualFov));
  m_BindCamera = true;
  m_BindCameraNoBlock = data.IsOn(2);
  Aim();
  if (m_Owner.m_IsFetterSkill || (data.IsOn(4) && !m_Owner.IsInGoodArea())) ShowCover();
}

void BindCamera::Step() {
  if (m_BindCameraFix) return;
  Aim();
  PlaceBeforeCamera(m_BindCameraEffect);
}

void BindCamera::Aim() {
  const Ref<Model> model = m_Owner.GetEntity();
  const Ref<SceneNode> from = model->Child("camera"_n), to = model->Child("tcamera"_n);
  if (!from || !to) return;
  const Vec3 target = to->WorldPosition();
  Vec3 eye = from->WorldPosition();
  if (!m_BindCameraNoBlock) eye = EyeBeforeWalls(eye, target, m_Owner.sockets.GetCenterPoint());
  drama().LookAt(eye, target);
}

void BindCamera::ResetBindCamera() {
  HideCover();
  m_Owner.GetEntity()->hints.ignoresCameraClipping = false;
  m_BindCamera = m_BindCameraFix = m_BindCameraNoBlock = false;
  clsBase3DScene* const scene = m_Owner.GetCurScene();
  if (!scene) return;

  if (scene->GetHero()) drama().SetFollowNode(scene->GetHero()->GetEntity());
  if (scene->m_IsCameraFixed) {
    scene->SetCamera(scene->m_CameraMeleeDistance * scene->m_CurPercent,
                     scene->m_CameraDefaultHeight * scene->m_CurPercent,
                     scene->m_CameraDefaultRadian);
  } else {
    scene->SetCamera({}, {}, {});
  }
  host().camera.SetFov(scene->m_CameraDefaultFov);
}

void BindCamera::OnLeaveWorld() {
  HideScene(false);
  for (Ref<Effect>* const effect :
       {&m_BindCameraModel, &m_BindCameraModelHeji, &m_BindCameraEffect}) {
    std::exchange(*effect, nullptr)->Detach();
  }
  if (m_BindCamera) ResetBindCamera();  // or the camera would stay behind with nobody
}

// ---- The cover

void BindCamera::ShowCover() {
  const bool isJoint = m_Owner.m_IsFetterSkill;
  const Ref<Effect>& cover = isJoint ? m_BindCameraModelHeji : m_BindCameraModel;
  if (!cover) return;
  cover->SetPosition(m_Owner.GetPosition());
  cover->SetVisible(true);
  cover->Play(true);
  if (!isJoint && !m_BindCameraEffect) {
    m_BindCameraEffect = m_Owner.PlayEffect(kCoverFlash);
    PlaceBeforeCamera(m_BindCameraEffect);
  }
  HideScene(true);
}

void BindCamera::HideCover() {
  const auto shows = [](const Ref<Effect>& cover) { return cover && cover->IsVisible(); };
  const bool wasJoint = shows(m_BindCameraModelHeji);
  if (!wasJoint && !shows(m_BindCameraModel)) return;
  m_BindCameraModel->SetVisible(false);
  m_BindCameraModelHeji->SetVisible(false);
  std::exchange(m_BindCameraEffect, nullptr)->Detach();
  if (const clsSceneObj* const hero = BoundHero(); hero && !wasJoint) {
    m_Owner.PlayEffect(kCoverEndFlash, {.OtherPos = hero->GetPosition()});
  }
  HideScene(false);
}

void BindCamera::HideScene(bool IsHide) {
  constexpr unsigned kScenery = Render::Entity | Render::Primitive;
  if (IsHide == m_OrgTerrain.has_value()) return;
  unsigned& drawn = host().render.FindStage("main"_n)->nodes;
  bool& terrain = host().world.shown.terrain;
  if (IsHide) {
    drawn &= ~kScenery;
    m_OrgTerrain = std::exchange(terrain, false);
  } else {
    drawn |= kScenery;
    terrain = *std::exchange(m_OrgTerrain, std::nullopt);
  }
}
