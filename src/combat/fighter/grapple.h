#pragma once

#include <optional>

#include "core/vec.h"
#include "world/action/actState.h"

class clsBaseFighter;
class clsThorn;

// A fighter's side of its grapple line. The line and the action states move the state on.
class Grapple {
 public:
  explicit Grapple(clsBaseFighter& owner) : m_Owner(owner) {}

  static constexpr int kSkill = 2901;  // its blow on landing, and its cooldown

  // The hero's button: he throws a line when he can, and one that holds pulls him.
  void Press();
  bool Holds() const;  // so that the next press pulls him
  // At whom he has marked, or what the sight of his gun meets, in a battle. Fails while another
  // line is out.
  void AddThorn(int ThornId);
  void RemoveThorn();
  void OnUpdate();  // the hero throws one when it begins the animation for that

  THORN_STATE GetThornState() const { return m_ThornState; }
  void SetThornState(THORN_STATE State);

  clsThorn* GetThorn() const;  // or none
  std::optional<Vec3> GetIntersectPoint() const;

 private:
  clsBaseFighter& m_Owner;
  THORN_STATE m_ThornState = THORN_STATE::None;
  Ref<clsThorn> m_Thorn;
};
