#pragma once

#include "core/table.h"

class Account;

Table InfoOfTower(Account& me, Table info);  // with what every building tells
void TellEnergyLevel(Account& me, Name message);
double EnergyRate(Account& me);  // percent of the energy that it wins
