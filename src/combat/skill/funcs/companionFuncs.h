#pragma once

#include "combat/skill/skillContext.h"

class clsPlayer;

// Talents, and what the passive skills of the companions do to a hit.
namespace SkillFuncs {

// Whose talents count for a fighter: a player's own, those of a companion's player; or none.
clsPlayer* TalentOwner(clsBaseFighter& fighter);
// 天赋加值: 0 without that talent.
double TalentValue(clsBaseFighter& fighter, int TalentId);

// 佣兵伤害被动检测 and 佣兵受伤被动检测 give factors. The first also raises PassiveDamageAdd.
double CompanionDamageFactor(SkillContext& context);
double CompanionHurtFactor(SkillContext& context);
// 佣兵额外暴击检测: chance and damage, both in percent.
std::pair<double, double> CompanionCrit(SkillContext& context);

}  // namespace SkillFuncs
