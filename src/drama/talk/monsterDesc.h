#pragma once

#include "drama/command/dramaStep.h"

struct MonsterSheetRow;

const MonsterSheetRow* FindDramaMonster(int MonsterId);  // or none, and the log says so

// Introduces a boss: its name, what it strikes with and what it fears, one word after the other,
// and at last the weak places of the fighter with that alias.
void ShowMonsterDescView(DramaStep& step, int MonsterId, Name alias, double Time);
