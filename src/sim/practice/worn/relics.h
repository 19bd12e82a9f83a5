#pragma once

#include "sim/practice/growth/gear.h"

struct GeneContext;

GeneContext GenesOf(Account& me, int galaxy);  // what is worn of it
int GalaxyLevel(Account& me, int galaxy);
Powers PowersOfRelics(const Gear& gear, int level);  // by galaxy

// By chance, of those that it can wear; 0 if there is none.
int DrawRelicPiece(Account& me, int quality);
