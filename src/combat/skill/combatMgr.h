#pragma once

#include "combat/skill/skillInfo.h"
#include "world/action/skillActions.h"

// Turns the wish for a skill into a fighter's skill state, and runs the phases of the skill.
namespace CombatMgr {

enum class CastResult {
  Cast,
  NotNow,  // the caller may queue it
  Refused,
};

// What the slot of a player stands for now, with replacements and chains; or none.
const SkillInfo* GetTheRightSkill(const clsBaseFighter& caster, SkillSlot slot);
bool IsCanCastSkill(clsBaseFighter& caster, const SkillInfo& skill,
                    const FetterSkillInfo* partner = nullptr, bool IsNotMessage = false);

// The skill's own condition, such as the energy for it.
bool MeetsCondition(clsBaseFighter& caster, const SkillInfo& skill, bool IsNotMessage = true);

CastResult CastSkill(clsBaseFighter& caster, SkillSlot slot,
                     const FetterSkillInfo* partner = nullptr);
CastResult CastExtraSkill(clsBaseFighter& caster, int SkillId);

// These ask nothing.
bool AutoCastNextSkill(clsBaseFighter& caster, int SkillId);  // false for an id without a row
void AiCastSkill(clsBaseFighter& caster, const SkillInfo& skill, int AiSkillId, double AiSkillCD);
void ServerCastSkill(clsBaseFighter& caster, int SkillId, double X, double Z, double yaw);
void HitSomeOne(clsBaseFighter& attacker, clsBaseFighter& target, int SkillId);

void InterruptCurSkill(clsBaseFighter& caster);

}  // namespace CombatMgr
