#pragma once

#include "combat/fighter/following.h"

// For a fighter that follows an enemy: every so many seconds it decides anew whether to walk, to
// run, or to stop and taunt.
Closure<Following::Pace()> ChangingPace(clsBaseFighter& fighter, double seconds);
