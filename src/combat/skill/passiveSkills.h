#pragma once

#include <vector>

#include "combat/hitInfo.h"

struct SkillInfo;

// Skills that a fighter runs without casting them: when it hits, from time to time, and to change
// the damage of a hit.
class PassiveSkills {
 public:
  // Its hit phase gives a change of the damage in percent.
  struct DamageSkill {
    const SkillInfo* skill;
    bool isOn;
    bool isSwapped;  // runs with the target as the attacker
    int level;
  };

  explicit PassiveSkills(clsBaseFighter& owner) : m_Owner(owner) {}

  void DoSkillOnUpdate();
  void DoSkillOnLocalAttack(clsBaseFighter& Target, const SkillInfo& skill, HitInfo& hit);
  void ResetPassiveSkill();

  // They may change while one of them runs.
  std::vector<DamageSkill> SkillOnDoDamage, SkillOnTakeDamage, SkillOnCombo;

 private:
  clsBaseFighter& m_Owner;
};
