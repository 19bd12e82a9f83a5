#pragma once

#include "core/value.h"

namespace vm {

// The request router: online the game server gets the request, in local play the simulation. Either
// way the answer reaches the handler of its message; the simulation's before this call returns.
void RPC(Name request, const Args& fields = {});

}  // namespace vm
