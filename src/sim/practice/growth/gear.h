#pragma once

#include <map>
#include <string>

#include "core/value.h"

class Caller;
struct GeneContext;

// Call it after each change of what companions grow by, of what they or their player wear, and of
// who fights: its client is told what has changed, their power follows, and goals hear of it.
void TellGear(Caller& me);

// A companion's combat power, and what of it comes from where: from its level, skills and talents,
// and from each group of counters.
double PowerOf(Caller& me, const Value& companion);
std::map<std::string, double> SharesOf(Caller& me, const Value& companion);

GeneContext GenesOf(Caller& me, int galaxy);  // what is worn of it
int GalaxyLevel(Caller& me, int galaxy);
void SetGalaxyLevel(Caller& me, int galaxy, int level);

// After the hero has taken another form, which ends the effects of what he wears.
void TellEffectsAnew(Caller& me);

// All that a companion gets, in groups of counters as c_mercenary_counters tells them.
Table CountersOf(Caller& me, const Value& companion);
