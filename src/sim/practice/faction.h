#pragma once

#include "core/value.h"

class Caller;

// A companion that has lost a fight of the battle has to rest: its player in the lobby takes
// another.
bool IsResting(Caller& me, const Value& companion);
