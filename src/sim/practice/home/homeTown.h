#pragma once

#include "core/table.h"

class Caller;

int HomeBuildingLevel(Caller& me, int building);  // 0 while it is closed
int HomeTalent(Caller& me, int building);         // the last one that is open
Table BuildingsOf(Caller& owner);                 // as others see them, by id
void TellHomeTown(Caller& me);
