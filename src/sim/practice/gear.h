#pragma once

#include "core/value.h"

class Caller;

// Call it after each change of what companions grow by, and of what they or their player wear: its
// client is told what has changed, and their power rises by what that is worth.
void TellGear(Caller& me);

int GalaxyLevel(Caller& me, int galaxy);
void SetGalaxyLevel(Caller& me, int galaxy, int level);

// After the hero has taken another form, which ends the effects of what he wears.
void TellEffectsAnew(Caller& me);

// All that a companion gets, in groups of counters as c_mercenary_counters tells them.
Table CountersOf(Caller& me, const Value& companion);
