#include "world/plainFigure.h"

#include <cmath>
#include <numbers>

#include "base/client.h"
#include "base/const.h"
#include "base/screenPoint.h"
#include "base/setting.h"
#include "screen/widget/comp2DJoystick.h"
#include "screen/widget/fontStyle.h"
#include "screen/widget/resMgr.h"

clsPlainFigure::clsPlainFigure(clsBase3DScene& scene, Name modelPath)
    : m_Scene(scene), m_Model(host().models.CreateModel(modelPath)) {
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

void clsPlainFigure::ShowName(std::string_view name, Name style) {
  const Hold<Label> label = resMgr().CreateLabel();
  SetFontStyle(label, style);
  label->SetFontSize(20);
  label->SetLineAlign(5);
  label->SetSize(300, 24);
  label->SetText(name);
  label->SetVisible(false);
  m_Scene.m_OtherStrandNode->AddChild(label);
  m_NameLabel = label;

  const auto overHead = [model = GetEntity()]() -> std::optional<Action::Place> {
    if (!model) return {};
    const Vec3 seen = math::WorldToScreen(model->GetPosition() + Vec3{0, 235, 0});
    return Action::Place{{seen.x, seen.y}, seen.z};
  };
  label->RunAction(action::Follow(overHead, Const::MAX_FOLLOW_NODE_LIFE, 600, 2400, 0.65));
}

void clsPlainFigure::EnterWorld(double X, double Y) {
  host().world.Add(m_Model);
  SetPlace(X, Y);
  m_Model->Play("idle"_n, true);
}

void clsPlainFigure::OnDestroy() {
  m_NameLabel->RemoveFromParent();
  host().world.Remove(m_Model);
  clsBaseSceneObj::OnDestroy();
}

void clsPlainFigure::OnUpdate() {
  const std::optional<double> heading = GetHeading();
  if (heading) Walk(*heading);
  if (heading.has_value() == m_IsMoving) return;
  m_IsMoving = heading.has_value();
  m_Model->Play(m_IsMoving ? "run"_n : "idle"_n, true);
}

std::optional<double> clsPlainFigure::GetHeading() const {
  const Ref<clsComp2DJoystick> stick = m_Scene.GetJoystick();
  if (m_Scene.GetHero() != this || !stick || stick->GetDirRadius() == 0) return {};
  const double fromUp = std::atan2(stick->GetAngleSin(), -stick->GetAngleCos());
  return m_Scene.GetCameraRadian() + std::numbers::pi + fromUp;
}

void clsPlainFigure::RotateTo(double direction) {
  SetRotationY(math::clampRad(direction - std::numbers::pi));
}

void clsPlainFigure::Walk(double heading) {
  RotateTo(heading);
  const double speed = CONST()["CITY_SPEED"_n].Number();
  const Vec2 step = Vec2{std::sin(heading), std::cos(heading)} * speed;
  const Vec3 now = m_Model->GetPosition();
  for (const Vec2& way : {step, Vec2{step.x, 0}, Vec2{0, step.y}}) {
    if (host().world.Blocked(now.x + way.x, now.z + way.y)) continue;
    return SetPlace(now.x + way.x, now.z + way.y);
  }
}

void clsPlainFigure::SetPlace(double X, double Y) {
  m_Model->SetPosition({X, host().world.LandHeight(X, Y).value_or(0), Y});
}
