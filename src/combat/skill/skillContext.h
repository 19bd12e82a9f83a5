#pragma once

#include "base/rule/rule.h"
#include "combat/hitInfo.h"

struct SkillInfo;

// What a phase of a skill runs on, and with it each effect function that it calls. None of the four
// is ever missing: without a target the hitter is the attacker, and who has no skill or no hit
// passes SkillInfo::None() or an empty record.
struct SkillContext {
  static void Describe(RuleBook<SkillContext>& book);

  clsBaseFighter& Attacker;
  clsBaseFighter& Hitter;
  const SkillInfo& Skill;
  HitInfo& Hit;

  // At the end of a missile, the place where it has ended. Rules see no `Hitter` then, so that they
  // cannot take the shooter for it.
  Vec3 HitterPosition() const;
};

using SkillRule = Rule<SkillContext>;
