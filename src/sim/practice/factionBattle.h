#pragma once

#include "core/value.h"

class Account;

// A companion that has lost a fight of the battle has to rest: its player in the lobby takes
// another.
bool IsResting(Account& me, const Value& companion);
