#pragma once

#include "combat/fighter/fighter.h"

// The attack test: while its fighter attacks, each new contact of an attack volume with another
// fighter becomes a hit of the skill that is being cast.
class clsBaseAtkComp : public Comp<CompType::AtkComp, clsBaseFighter> {
 public:
  using Comp::Comp;

  void OnUpdate() override;

 private:
  // The hits of one frame so far.
  struct CheckTargetInfo {
    int shown = 0;  // those that have had a share of the effects
    PoolVector<ObjUid> AttackTarget;
  };

  bool IsTesting() const;
  TargetList FindNewTargets(const SkillInfo& skill);
  void DealTargets(const SkillInfo& skill, TargetList found);
  void DealTarget(const TargetEntry& entry, const SkillInfo& skill, CheckTargetInfo& frame);
  void ShareEffects(HitInfo& hit, const clsBaseFighter& target, CheckTargetInfo& frame) const;
};
