#pragma once

#include "base/rule/ruleBook.h"
#include "combat/ai/monsterAi.h"
#include "combat/fighter/monster.h"

// The entries that the rules of an AI call, by theme. Each file ends with the list of its keys.
namespace AiApi {

void AddStatusEntries(RuleBook<AiContext>& book);
void AddBodyEntries(RuleBook<AiContext>& book);
void AddSkillEntries(RuleBook<AiContext>& book);
void AddSearchEntries(RuleBook<AiContext>& book);
void AddTargetEntries(RuleBook<AiContext>& book);
void AddOwnerEntries(RuleBook<AiContext>& book);
void AddWalkEntries(RuleBook<AiContext>& book);
void AddChaseEntries(RuleBook<AiContext>& book);

inline double HpPercentOf(const clsBaseFighter& fighter) {
  return fighter.GetHp() * 100 / std::max(fighter.GetMaxHp(), 1.0);
}

// Whether `other` stands within a cone of so many degrees around the fighter's facing.
bool IsInFrontOf(const clsBaseFighter& fighter, const clsBaseFighter& other, double arc);

}  // namespace AiApi
