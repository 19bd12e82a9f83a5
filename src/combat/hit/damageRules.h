#pragma once

#include "combat/skill/skillContext.h"

// What an effect changes about the damage of one hit, all in percent.
struct DamageChange {
  double DamagePercent = 0;
  double DamageReduce = 0;
  double AddCritPercent = 0;
  double AddCritDamagePercent = 0;
};

// Decides whether a hit lands, whether it is critical and what the hitter's shields leave of it.
// The outcome stands in the record; no health is taken yet.
void OnDamage(SkillContext& context, const DamageChange& change = {});

// Each draws a number from 1 to 100.
bool RollsHit(const clsBaseFighter& Attacker, const clsBaseFighter& Hitter);
bool RollsUnder(double percent);
