#pragma once

#include "sim/practice/growth/gear.h"

Powers PowersOfBodies(Caller& me, int level, bool isCaptain);  // by type
