#pragma once

#include "sim/practice/growth/gear.h"

struct GeneContext;

GeneContext GenesOf(Caller& me, int galaxy);  // what is worn of it
int GalaxyLevel(Caller& me, int galaxy);
Powers PowersOfRelics(const Gear& gear, int level);  // by galaxy

// By chance, of those that it can wear; 0 if there is none.
int DrawRelicPiece(Caller& me, int quality);
