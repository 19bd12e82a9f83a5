#include "combat/ai/api/entries.h"

#include "core/math.h"

bool AiApi::IsInFrontOf(const clsBaseFighter& fighter, const clsBaseFighter& other, double arc) {
  const double off =
      math::RelativeAngle(fighter.GetPosition(), fighter.GetRotationY(), other.GetPosition());
  return std::abs(off) * 2 <= arc;
}

void AiContext::Describe(RuleBook<AiContext>& book) {
  AiApi::AddStatusEntries(book);
  AiApi::AddBodyEntries(book);
  AiApi::AddSkillEntries(book);
  AiApi::AddSearchEntries(book);
  AiApi::AddTargetEntries(book);
  AiApi::AddOwnerEntries(book);
  AiApi::AddWalkEntries(book);
  AiApi::AddChaseEntries(book);
}
