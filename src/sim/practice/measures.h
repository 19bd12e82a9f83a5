#pragma once

#include "core/value.h"

class Account;
struct ServerRule;

void CheckMeasures();  // with the tables that name them

// What goals, targets and titles ask for. What nobody can measure here stays at 0.
double MeasureOf(Account& me, Name word, const Value& value);
double MeasureOf(Account& me, const ServerRule& rule);
// So much of it can be done here, all that was ever done included.
bool IsWithinReach(Account& me, const ServerRule& rule, double need);
