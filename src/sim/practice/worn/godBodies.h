#pragma once

#include "sim/practice/growth/gear.h"

Powers PowersOfBodies(Account& me, int level, bool isCaptain);  // by type
