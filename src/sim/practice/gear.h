#pragma once

#include "core/value.h"

class Caller;
struct GeneContext;

// Call it after each change of what companions grow by, and of what they or their player wear: its
// client is told what has changed, and their power rises by what that is worth.
void TellGear(Caller& me);

GeneContext GenesOf(Caller& me, int galaxy);  // what is worn of it
int GalaxyLevel(Caller& me, int galaxy);
void SetGalaxyLevel(Caller& me, int galaxy, int level);
double GalaxyPower(Caller& me, int galaxy);  // that it gives to the captain
double BodyPower(Caller& me, int type);

// After the hero has taken another form, which ends the effects of what he wears.
void TellEffectsAnew(Caller& me);

// All that a companion gets, in groups of counters as c_mercenary_counters tells them.
Table CountersOf(Caller& me, const Value& companion);
