#include "combat/simulation.h"

#include "base/client.h"

Simulation& simulation() { return Client::Current().Get<Simulation>(); }
