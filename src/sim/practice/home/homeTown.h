#pragma once

#include "core/table.h"

class Account;

int HomeBuildingLevel(Account& me, int building);  // 0 while it is closed
int HomeTalent(Account& me, int building);         // the last one that is open
Table BuildingsOf(Account& owner);                 // as others see them, by id
void TellHomeTown(Account& me);
