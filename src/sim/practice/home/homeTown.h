#pragma once

#include "core/table.h"

class Caller;

int HomeBuildingLevel(Caller& me, int building);  // 0 while it is closed
Table BuildingsOf(Caller& owner);                 // as others see them, by id
void TellHomeTown(Caller& me);
