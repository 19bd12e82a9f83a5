#pragma once

class Caller;

int HomeBuildingLevel(Caller& me, int building);  // 0 while it is closed
void TellHomeTown(Caller& me);
