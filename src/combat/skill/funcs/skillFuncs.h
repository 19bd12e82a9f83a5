#pragma once

#include "combat/skill/skillContext.h"

// The effect functions that the phases of skills call by name. Each file of this folder holds one
// theme and enters it into the book; SkillContext::Describe calls them all.
namespace SkillFuncs {

void AddDamageFuncs(RuleBook<SkillContext>& book);
void AddReactionFuncs(RuleBook<SkillContext>& book);
void AddBuffFuncs(RuleBook<SkillContext>& book);
void AddCompanionFuncs(RuleBook<SkillContext>& book);
void AddCoolDownFuncs(RuleBook<SkillContext>& book);
void AddVariableFuncs(RuleBook<SkillContext>& book);
void AddTriggerFuncs(RuleBook<SkillContext>& book);
void AddBonusFuncs(RuleBook<SkillContext>& book);
void AddFlowFuncs(RuleBook<SkillContext>& book);
void AddChargeFuncs(RuleBook<SkillContext>& book);
void AddMissileFuncs(RuleBook<SkillContext>& book);
void AddQueryFuncs(RuleBook<SkillContext>& book);
void AddMoveFuncs(RuleBook<SkillContext>& book);
void AddTargetFuncs(RuleBook<SkillContext>& book);
void AddAreaFuncs(RuleBook<SkillContext>& book);
void AddHealFuncs(RuleBook<SkillContext>& book);
void AddVolleyFuncs(RuleBook<SkillContext>& book);
void AddSummonFuncs(RuleBook<SkillContext>& book);
void AddLookFuncs(RuleBook<SkillContext>& book);

}  // namespace SkillFuncs
