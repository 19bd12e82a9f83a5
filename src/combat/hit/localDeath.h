#pragma once

#include "combat/hitInfo.h"

// Begins the death that a hit has chosen, once. Online the server tells of deaths instead.
void DieLocally(clsBaseFighter& victim, HitInfo& hit);
