#pragma once

#include "drama/command/dramaStep.h"
#include "record/sheetRows.h"

// Or none, and the log says so.
const MonsterSheetRow* FindDramaMonster(const Id<MonsterSheetRow>& monster);

// Introduces a boss: its name, what it strikes with and what it fears, one word after the other,
// and at last the weak places of the fighter with that alias.
void ShowMonsterDescView(DramaStep& step, Id<MonsterSheetRow> id, Name alias, double Time);
