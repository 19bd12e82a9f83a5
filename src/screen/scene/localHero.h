#pragma once

#include <optional>

#include "screen/scene/base3DScene.h"

// A plain hero for local play without a simulation: walks where the joystick points, over the free
// cells of the walk grid and along its walls.
class clsLocalHero : public clsBaseSceneObj {
  GAME_CLASS(clsLocalHero, clsBaseSceneObj)

 public:
  // Puts one at the scene's entry point and binds it.
  static void Enter(clsBase3DScene& scene);

  explicit clsLocalHero(clsBase3DScene& scene);
  void OnUpdate() override;
  void OnDestroy() override;
  void EnterWorld(double X, double Y) override;
  Ref<Model> GetEntity() const override { return m_Model; }
  double GetRotationY() const override { return m_Model->GetRotation().y; }
  void SetRotationY(double radian) override { m_Model->SetRotation({0, radian, 0}); }
  Name GetCurState() const override { return m_IsMoving ? "移动"_n : "待机"_n; }

 private:
  std::optional<double> GetHeading() const;  // where the player wants to go; none = to stay
  void Walk(double heading);
  void SetPlace(double X, double Y);

  clsBase3DScene& m_Scene;  // it owns the hero
  Hold<Model> m_Model;
  bool m_IsMoving = false;
};
