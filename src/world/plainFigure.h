#pragma once

#include <optional>

#include "host/gui/label.h"
#include "screen/scene/base3DScene.h"

// Somebody in a scene, in the plainest form: a body with a name over it. As the hero it walks where
// the joystick points, over the free cells of the walk grid and along its walls.
class clsPlainFigure : public clsBaseSceneObj {
  GAME_CLASS(clsPlainFigure, clsBaseSceneObj)

 public:
  clsPlainFigure(clsBase3DScene& scene, Name modelPath);

  void ShowName(std::string_view name, Name style);
  void OnUpdate() override;
  void OnDestroy() override;

  void EnterWorld(double X, double Y) override;
  void SetPosition(const Vec3& position, bool, bool) override { SetPlace(position.x, position.z); }
  void RotateTo(double direction) override;
  Ref<Model> GetEntity() const override { return m_Model; }
  double GetRotationY() const override { return m_Model->GetRotation().y; }
  void SetRotationY(double radian) override { m_Model->SetRotation({0, radian, 0}); }
  Name GetCurState() const override { return m_IsMoving ? "移动"_n : "待机"_n; }

 private:
  std::optional<double> GetHeading() const;  // where the player wants to go; none = to stay
  void Walk(double heading);
  void SetPlace(double X, double Y);

  clsBase3DScene& m_Scene;  // it owns the figure
  Hold<Model> m_Model;
  Ref<Label> m_NameLabel;
  bool m_IsMoving = false;
};
