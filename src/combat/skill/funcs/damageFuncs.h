#pragma once

#include "combat/hit/damageRules.h"
#include "combat/skill/skillContext.h"

// The effect functions that take and give health.
namespace SkillFuncs {

// A percent, or a list of those that multiply.
double PercentOf(const Value& percents);

// The middle of the one who is hit.
Vec3 HitPointOn(const clsBaseFighter& hitter);

// 减生命: by the damage formula. The dead, the invulnerable and those who dodge take nothing.
void Damage(SkillContext& context, DamageChange change = {});
// 扣除生命: a fixed amount. A dodge escapes only that of a skill.
void TakeHp(SkillContext& context, double SubValue, bool IsNotShow = false);

// 加生命: by the heal formula, for `Target` and not for the hitter.
void Heal(SkillContext& context, clsBaseFighter& Target, int HealId = 0, double HealPercent = 0,
          double BaseHeal = 0, double TargetHpPec = 0);
// 增加生命: a fixed amount.
void GiveHp(SkillContext& context, double AddValue, bool IsNotShow = false);

// What a hit that another client decides is likely to do, for the eye only.
void ImitateHit(SkillContext& context);

// 技能效果: "start", "update" or "end" of a skill. Nothing happens if anything is missing.
void RunSkillEffect(Name EffectType, ObjUid AttackerId, ObjUid HitterId, int SkillId);

// The record of a further target, made from another one or from nothing.
HitInfo CreateHitInfo(clsBaseFighter& Attacker, clsBaseFighter& Hitter, int DamageId,
                      HitInfo hit = {});

}  // namespace SkillFuncs
