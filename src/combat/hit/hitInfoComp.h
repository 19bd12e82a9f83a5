#pragma once

#include "combat/fighter/fighter.h"

// Makes a loss or a gain take effect on its fighter, and floats the number over it. Online a loss
// is only shown.
class clsHitInfoComp : public Comp<CompType::HitInfoComp, clsBaseFighter> {
 public:
  using Comp::Comp;

  void OnDestroy() override;

  void SubHp(double Damage, HitInfo& hit, bool notShow = false);
  void AddHp(double Recover, const HitInfo& hit, bool notShow = false);
  void AddOp(double Recover, const HitInfo& hit);

  void ShowDamage(double Damage, const HitInfo& hit, bool notShow = false);
  void ShowHeal(double Heal, const HitInfo& hit);
  void ShowEnergy(double Gain, const HitInfo& hit);

  Name CheckFontType(const HitInfo& hit) const;  // the style; empty without a hero

 private:
  void DealFont(double Number, const HitInfo& hit, Name Type);
};
