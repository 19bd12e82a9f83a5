#pragma once

#include "combat/skill/skillContext.h"

// The effect functions that add and delete buffs.
namespace SkillFuncs {

constexpr int kFirstBloodMark = 10014, kLastBloodMark = 10023;

// 加buff: nothing for the dead and the immune. The keys of `values` win over those that the skill
// gives. The same skill's second delayed add of a buff takes the place of its first.
void AddBuff(SkillContext& context, clsBaseFighter& Target, int BuffId, const Value& values = {},
             std::optional<double> DelayTime = {});
// 删buff
void DelBuff(clsBaseFighter& Target, int BuffId);
// 魔血: the hitter pays health; the attacker gets a mark for each tenth of its own, and so many.
void GainBloodMarks(SkillContext& context, double SubHpNum, int AddCount = 0);

}  // namespace SkillFuncs
