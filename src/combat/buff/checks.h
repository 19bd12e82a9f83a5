#pragma once

#include "combat/buff/buffContext.h"

// The checks that EventTrigger calls. Each has an event of its own. To any other it answers false,
// or, if it has a memory, what it has last seen since the trigger's effect ran.
void AddBuffChecks(RuleBook<BuffCheckContext>& book);
