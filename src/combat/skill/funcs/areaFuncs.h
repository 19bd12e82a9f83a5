#pragma once

#include "base/row/rowTable.h"
#include "combat/skill/skillContext.h"

struct EffectRow;

// The effect functions that reach many fighters without an attack volume, as far as buffs call
// them. The effect, if there is one, plays on the attacker.
namespace SkillFuncs {

// 范围受击: a fixed loss and a stagger for every enemy around the attacker.
void StrikeAround(SkillContext& context, double Radius, double Damage, Id<EffectRow> EffectId,
                  Name SocketName);
// 范围伤害: the hit phase of another skill on those around the attacker. CampType is as for
// CheckCamp. With IsAttacker the hitter deals the hits.
void HitAround(SkillContext& context, Id<SkillInfo> skill, double Radius, int CampType,
               int DamageId, Id<EffectRow> EffectId, Name SocketName, bool IsNotSelf,
               bool IsAttacker);

}  // namespace SkillFuncs
