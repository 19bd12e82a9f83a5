/*
 * Works out the factor for a hit's weaknesses as the product of one for the struck part and one
 * for the element. Both also write to the hit record on the way, so calling this is more than a
 * question.
 */
#include "combat/hit/weakness.h"

#include "base/setting.h"
#include "combat/fighter/monster.h"
#include "combat/hit/damageRow.h"
#include "combat/skill/skillContext.h"

namespace {

double PartFactor(SkillContext& context) {
  const auto& [Attacker, Hitter, Skill, Hit] = context;
  const clsMonster* const monster = AsMonster(&Hitter);
  const clsPartData* const part = monster ? monster->parts.GetPartById(Hit.PartId) : nullptr;
  // Set even without a part, which clears an earlier mark.
  Hit.IsWeakPoint = part && part->GetByName("WeakFlag"_n) == 1;
  if (!part) return 1;
  const Name defence = Attacker.IsRanged() ? "RangeDefRate"_n : "MeleeDefRate"_n;
  // A defence rate of 0.2 on a weak point with factor 1.5 gives 0.8 * 1.5 = 1.2.
  return (1 - part->GetByName(defence).Number()) *
         (Hit.IsWeakPoint ? WeakPointFactor(Attacker) : 1);
}

bool Fears(const clsBaseFighter& target, Name element) {
  for (const auto& [place, feared] : target.GetByName("RestraintAttr"_n)) {
    if (feared == element) return true;
  }
  return false;
}

// A shot may have one of its own.
double ElementFactor(SkillContext& context) {
  const auto& [Attacker, Hitter, Skill, Hit] = context;
  const Name element =
      Hit.AttackAttr.Empty() ? Attacker.GetByName("AttackAttr"_n).AsName() : Hit.AttackAttr;
  if (element.Empty()) return 1;
  // Recorded whether or not the target fears the element, as the effect is shown either way.
  Hit.EleEff = CONST()["ATK_ELEMENT"_n][element].Int();
  return Fears(Hitter, element) ? 1 + HitConst::kTable->fearedElement / 100 : 1;
}

}  // namespace

double WeaknessFactor(SkillContext& context) {
  return PartFactor(context) * ElementFactor(context);
}

double WeakPointFactor(const clsBaseFighter& Attacker) {
  // Both values are percentages: a base of 50 and a delta of 20 give 1.7.
  return 1 +
         (HitConst::kTable->weakPointBase + Attacker.GetByName("WeakpointFactorDelta"_n).Number()) /
             100;
}
