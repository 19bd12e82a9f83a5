#pragma once

#include <array>

#include "host/scene/effect.h"
#include "host/scene/model.h"

class clsBaseFighter;

// The sword and the gun of a fighter, taken over from what its model wears. Showing one puts the
// other away.
class Weapons {
 public:
  explicit Weapons(clsBaseFighter& owner) : m_Owner(owner) {}

  // Both give false for a type that is neither MELEE nor RANGE.
  bool InitWeapon(const Hold<Model>& Child, Name Type, int TransShapeId);
  bool InitWeaponEffect(const Hold<Effect>& Child, Name Type);
  void ClearWeapon();

  void ChangeWeapon(Name Type, bool Force = false, bool NoSet = false);  // at once
  // With its animation and camera. Gives whether the state allows it.
  bool BeforeChangeWeapon();
  void PutGunAway();  // at once, also one that is being drawn
  bool HasGun() const;
  void ChangeWeaponModel(Name Type, bool IsTrans = false);
  void ChangeWeaponEffect(Name Type);
  void ResetSpeed();  // to that of the weapon in hand

  void PlayWeaponeAnimation(Name AniName, bool IsLoop = false);
  void OnHideWeapon(bool byAnimation);

  std::array<Ref<Model>, 4> GetModels() const;

  bool m_IsHideWeapon = false;  // a buff keeps them hidden

 private:
  struct Weapon {
    Hold<Model> model;
    Hold<Model> trans;  // its look while it is switched
    Hold<Effect> RefineEffect;

    void ClearModels();
    void PutAway() const;
  };

  Weapon& Of(bool isGun) { return isGun ? m_Gun : m_Sword; }
  void SetSpeedFor(bool isGun);
  void LeadCamera(bool toGun);

  clsBaseFighter& m_Owner;
  Weapon m_Sword, m_Gun;
};
