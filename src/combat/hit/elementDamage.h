#pragma once

#include "combat/hitInfo.h"

// Damage as a sum over weapon and elements, each against a defence of its own. Both give what they
// have put into the record: a whole number, 0 for a miss.

// At least 1. No skill uses it at present.
double CalculateDamage(clsBaseFighter& Attacker, clsBaseFighter& target, HitInfo& hit);
// On a breakable part, whose attributes stand in for the defences of its body.
double CalculatePartDamage(clsBaseFighter& Attacker, clsBaseFighter& body, const clsCoreObj& part,
                           HitInfo& hit);
