#pragma once

#include "core/table.h"

class Caller;

Table InfoOfTower(Caller& me, Table info);  // with what every building tells
void TellEnergyLevel(Caller& me, Name message);
double EnergyRate(Caller& me);  // percent of the energy that it wins
