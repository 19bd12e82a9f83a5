#pragma once

#include "core/value.h"

// What all that a role has adds to the attributes of one of its companions: groups of counters, as
// c_mercenary_counters tells them.
Table CountersOf(const Table& role, const Value& companion);
