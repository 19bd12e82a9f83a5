/*
 * Gives the rules of a skill their vocabulary: the names under which they read attacker, hitter,
 * skill and hit, and the functions that they may call. Describe hangs the four parts of the
 * context on the book through small accessors, then the fields of the two records, then the
 * function groups of SkillFuncs. A running rule reaches the C++ objects through the SkillContext
 * that it is called with.
 */
#include "combat/skill/skillContext.h"

#include "base/rule/ruleBook.h"
#include "combat/fighter/fighter.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "combat/skill/skillInfo.h"

namespace {

clsBaseFighter& AttackerOf(SkillContext& context) { return context.Attacker; }
clsBaseFighter* HitterOf(SkillContext& context) {
  // The context's Hitter is a reference and cannot be empty, so its absence is told by a null
  // pointer here. C++ code that reads context.Hitter directly still gets the fighter.
  return context.Hit.IsMissileEnd ? nullptr : &context.Hitter;
}
const SkillInfo& SkillOf(SkillContext& context) { return context.Skill; }
HitInfo& HitOf(SkillContext& context) { return context.Hit; }
// The level travels in the hit's ValueCache and not in SkillInfo; a cache without one counts as
// level 1.
int SkillLevelOf(SkillContext& context) { return context.Hit.ValueCache["Level"_n].Int(1); }

// Rules are written with the quoted names, so changing a string breaks the rules that use it.
void DescribeRecords(RuleBook<SkillContext>& book) {
  book.Getter<&SkillInfo::SkillId>("SkillId");
  book.Getter<&SkillInfo::SkillType>("SkillType");
  book.Getter<&SkillInfo::IsNormalSkill>("IsNormalSkill");

  book.Getter<&HitInfo::ValueCache>("ValueCache");
  book.Getter<&HitInfo::HitPoint>("HitPoint");
  book.Getter<&HitInfo::PartId>("PartId");
  book.Getter<&HitInfo::Damage>("Damage");
  book.Getter<&HitInfo::Heal>("Heal");
  book.Getter<&HitInfo::IsCrit>("IsCrit");
  book.Getter<&HitInfo::IsMiss>("IsMiss");
  book.Getter<&HitInfo::IsFly>("IsFly");

  // What the striking key says.
  book.Getter<&HitInfo::AtkBoxIndex, HitInfo>("AtkBoxIndex");
  book.Getter<&HitInfo::DamageId, HitInfo>("DamageId");
  book.Getter<&HitInfo::HitType, HitInfo>("HitType");
  book.Getter<&HitInfo::SpeedY, HitInfo>("SpeedY");
  book.Getter<&HitInfo::SpeedZ, HitInfo>("SpeedZ");
  book.Getter<&HitInfo::AirSpeedY, HitInfo>("AirSpeedY");
  book.Getter<&HitInfo::AirSpeedZ, HitInfo>("AirSpeedZ");
  book.Getter<&HitInfo::MissileId, HitInfo>("MissileId");
}

}  // namespace

void SkillContext::Describe(RuleBook<SkillContext>& book) {
  book.Member<AttackerOf>("Attacker");
  book.Member<HitterOf>("Hitter");
  book.Member<SkillOf>("SkillInfo");
  book.Member<HitOf>("HitInfo");
  book.Level<SkillLevelOf>();
  DescribeRecords(book);

  using namespace SkillFuncs;
  AddDamageFuncs(book);
  AddReactionFuncs(book);
  AddBuffFuncs(book);
  AddCompanionFuncs(book);
  AddCoolDownFuncs(book);
  AddVariableFuncs(book);
  AddTriggerFuncs(book);
  AddBonusFuncs(book);
  AddFlowFuncs(book);
  AddChargeFuncs(book);
  AddMissileFuncs(book);
  AddQueryFuncs(book);
  AddMoveFuncs(book);
  AddTargetFuncs(book);
  AddAreaFuncs(book);
  AddHealFuncs(book);
  AddVolleyFuncs(book);
  AddSummonFuncs(book);
  AddLookFuncs(book);
}

Vec3 SkillContext::HitterPosition() const {
  // Whoever sets IsMissileEnd must have set HitPoint too, since the fighter's own position is not
  // asked then.
  return Hit.IsMissileEnd ? Hit.HitPoint : Hitter.GetPosition();
}
