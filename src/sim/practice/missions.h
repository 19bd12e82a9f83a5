#pragma once

#include "core/value.h"

class Caller;

// On a mission, until its reward has been taken.
bool IsAway(Caller& me, const Value& companion);
