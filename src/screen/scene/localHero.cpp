#include "screen/scene/localHero.h"

#include <cmath>
#include <numbers>

#include "base/client.h"
#include "base/setting.h"
#include "screen/widget/comp2DJoystick.h"

void clsLocalHero::Enter(clsBase3DScene& scene) {
  auto hero = std::make_unique<clsLocalHero>(scene);
  hero->SetUid("localHero");
  hero->SetHp(1);
  hero->EnterWorld(scene.GetHeroPos().x, scene.GetHeroPos().y);
  clsBaseSceneObj& entered = scene.GetFighterMap().Add(std::move(hero));
  scene.BindSceneObj(entered.GetUid());
  entered.SetRotationY(scene.GetCameraRadian());  // seen from behind
}

clsLocalHero::clsLocalHero(clsBase3DScene& scene)
    : m_Scene(scene), m_Model(host().models.CreateModel("character/hero"_n)) {
  const std::pair<Vec3, Vec3> body[] = {{{0, 115, 0}, {60, 70, 34}},  // place and size
                                        {{-16, 40, 0}, {22, 80, 26}},
                                        {{16, 40, 0}, {22, 80, 26}},
                                        {{-40, 115, 0}, {14, 66, 20}},
                                        {{40, 115, 0}, {14, 66, 20}}};
  for (const auto& [place, size] : body) {
    m_Model->Info("tpose"_n)
        ->AddVolume(VolumeShape::Box)
        ->AddKey({.kind = VolumeKind::Defence, .position = place, .size = size});
  }
}

void clsLocalHero::EnterWorld(double X, double Y) {
  host().world.Add(m_Model);
  SetPlace(X, Y);
  m_Model->Play("idle"_n, true);
}

void clsLocalHero::OnDestroy() {
  host().world.Remove(m_Model);
  clsBaseSceneObj::OnDestroy();
}

void clsLocalHero::OnUpdate() {
  const std::optional<double> heading = GetHeading();
  if (heading) Walk(*heading);
  if (heading.has_value() == m_IsMoving) return;
  m_IsMoving = heading.has_value();
  m_Model->Play(m_IsMoving ? "run"_n : "idle"_n, true);
}

std::optional<double> clsLocalHero::GetHeading() const {
  const Ref<clsComp2DJoystick> stick = m_Scene.GetJoystick();
  if (!stick || stick->GetDirRadius() == 0) return {};
  const double fromUp = std::atan2(stick->GetAngleSin(), -stick->GetAngleCos());
  return m_Scene.GetCameraRadian() + std::numbers::pi + fromUp;
}

void clsLocalHero::Walk(double heading) {
  SetRotationY(math::clampRad(heading - std::numbers::pi));
  const double speed = CONST()["CITY_SPEED"_n].Number();
  const Vec2 step = Vec2{std::sin(heading), std::cos(heading)} * speed;
  const Vec3 now = m_Model->GetPosition();
  for (const Vec2& way : {step, Vec2{step.x, 0}, Vec2{0, step.y}}) {
    if (host().world.Blocked(now.x + way.x, now.z + way.y)) continue;
    return SetPlace(now.x + way.x, now.z + way.y);
  }
}

void clsLocalHero::SetPlace(double X, double Y) {
  m_Model->SetPosition({X, host().world.LandHeight(X, Y).value_or(0), Y});
}
