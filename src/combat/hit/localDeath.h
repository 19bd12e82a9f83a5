#pragma once

#include "combat/hitInfo.h"

// Begins the death that a hit has chosen, once.
void DieLocally(clsBaseFighter& victim, HitInfo& hit);

// Online. The server's DeadType 1 is standing, 2 in the air; any other is an ordinary death.
void DieByServer(clsBaseFighter& victim, int type);
