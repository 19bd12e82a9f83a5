#pragma once

#include "combat/hit/damageRules.h"

// The TargetCampType of a skill: 1 foes, 2 its own camp, 4 monsters, 6 itself; any other, all.
bool CheckCamp(int CheckType, const clsBaseFighter& Attacker, const clsBaseFighter& Hitter);

// Only an attack volume breaks mechanisms, counts for a joint attack, and is decided by the
// caster's client where its skill locks on. An aimed missile always is.
enum class StruckBy { Volume, Missile, AimedMissile };

// Deals one hit of a skill, after the attacker's OnAttack: on-hit triggers, the skill's hit phase
// or its imitation, threat, the place of the drops, effects and sound.
void DealStrike(SkillContext& strike, StruckBy by);

// A hit without a skill. The record names its attacker.
void DealPlainHit(clsBaseFighter& Hitter, HitInfo& hit);

// Works out the damage of a hit and takes it: from the part of a boss that is struck, else from the
// hitter.
void OnHitProcDamage(SkillContext& blow, const DamageChange& change = {});
