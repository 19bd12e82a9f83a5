#pragma once

#include "sim/simBuffs.h"

// Runs a deciding hook of a buff in a shared stage, with the effect functions that need no body.
// One that names any other is left whole to the client that runs the owner. `TP` enters or leaves
// its halo.
void RunSimHook(Name hook, SimBuffs::Buff& buff, SimFighter& owner, SimFighter* TP = nullptr);
bool IsLeftToClients(int BuffId, Name hook);

void EndSimHalo(SimBuffs::Buff& buff, SimFighter& owner);  // all leave
