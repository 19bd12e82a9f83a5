#pragma once

#include "combat/skill/coolDownComp.h"
#include "combat/skill/skillContext.h"

// The effect functions of cooldowns and energy, as far as others call them.
namespace SkillFuncs {

// 指定技能进入冷却: on the button of the slot that holds the skill. Nothing if none does.
void CoolDownSlot(clsBaseFighter& caster, int SkillId, const CoolDownRequest& request);
// 技能冷却: the skill's own cooldown phase, on its button. Only for the hero.
void RunCoolDownPhase(SkillContext& context, int SkillId);
// 减少冷却: by less, the more the fighter's cooldowns are cut anyway.
void ShortenCoolDown(SkillContext& context, int SkillId, double SubTime);
// 扣除能量: as far as it has any. Gives what was taken.
double SpendEnergy(SkillContext& context, double amount);

}  // namespace SkillFuncs
