// What a skill tells the damage formula: about one hit, and about all hits to come.

#include <algorithm>

#include "base/rule/ruleBook.h"
#include "combat/fighter/fighter.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "combat/skill/skillInfo.h"

namespace SkillFuncs {
namespace {

using DamageSkill = PassiveSkills::DamageSkill;

// This and the two setters below write into the record of the current hit, so they change that hit
// and leave the attacker's lists of bonus skills alone.
void SetUpgradeSkill(SkillContext& context, int SkillId) { context.Hit.UpgradeSkillId = SkillId; }
void SetDamageType(SkillContext& context, int type) { context.Hit.HitDamageType = type; }
void SetBoxFactor(SkillContext& context, double percent) { context.Hit.BoxFactor = percent; }

// The two names are tested on their own, and a name that is neither leaves the hit as it was.
void SetDamageParameter(SkillContext& context, Name name, double value) {
  if (name == "固定伤害"_n) context.Hit.BaseAttackDamage = value;
  if (name == "目标生命百分比"_n) context.Hit.TargetHpPecDamage = value;
}

// One that is listed keeps its level.
void SwitchDamageSkill(std::vector<DamageSkill>& list, const DamageSkill& wanted) {
  // An id without a row arrives here as null and is dropped, so the list never gains an entry
  // without a skill.
  if (!wanted.skill) return;
  const auto known = std::ranges::find(list, wanted.skill, &DamageSkill::skill);
  // Only a new entry takes the level of the call. With a skill listed at level 3, a call with
  // switch 0 and level 1 turns it off and leaves 3 in place for the next time it is turned on.
  if (known == list.end()) return list.push_back(wanted);
  *known = {wanted.skill, wanted.isOn, wanted.isSwapped, known->level};
}

void SetBonusOnDealt(SkillContext& context, Id<SkillInfo> skill, int IsOn, int level) {
  SwitchDamageSkill(context.Attacker.passives.SkillOnDoDamage,
                    {skill.Find(), IsOn == 1, false, level});
}

// The switch has three values here: 0 is off, 1 is on, 2 is on and swapped. Any other number also
// counts as on. The list is that of the skill's user, not of the one being hit.
void SetBonusOnTaken(SkillContext& context, Id<SkillInfo> skill, int IsOn, int level) {
  SwitchDamageSkill(context.Attacker.passives.SkillOnTakeDamage,
                    {skill.Find(), IsOn != 0, IsOn == 2, level});
}

void SetBonusOnCombo(SkillContext& context, Id<SkillInfo> skill, int IsOn, int level) {
  SwitchDamageSkill(context.Attacker.passives.SkillOnCombo,
                    {skill.Find(), IsOn == 1, false, level});
}

// Tables may give these two a skill and a switch, which count for nothing.
int BonusLevel(SkillContext& context, Value, Value) { return context.Hit.OnDamageSkillLevel; }
int ComboCount(SkillContext& context, Value, Value) { return context.Hit.ComboNum; }

}  // namespace

void AddBonusFuncs(RuleBook<SkillContext>& book) {
  book.Add<SetUpgradeSkill>("技能基础伤害Id");
  book.Add<SetDamageParameter>("伤害参数");
  book.Add<SetDamageType>("改变伤害类型");
  book.Add<SetBoxFactor>("设置伤害倍率");

  // The defaults are for the switch and the level. A call that leaves out the switch turns the
  // bonus off here and for the combo, but on for damage taken.
  book.Add<SetBonusOnDealt>("设置造成伤害加成技能", {0, 1});
  book.Add<SetBonusOnTaken>("设置受到伤害加成技能", {1, 1});
  book.Add<SetBonusOnCombo>("设置连击伤害加成技能", {0, 1});
  book.Add<BonusLevel>("伤害加成效果等级", {Value(), Value()});
  book.Add<ComboCount>("连击次数", {Value(), Value()});
}

}  // namespace SkillFuncs
