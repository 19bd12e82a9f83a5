#pragma once

#include "core/name.h"

class clsMercenary;
class clsMonster;
class clsPlayer;
class clsSceneObj;

// Who gets which bars, names and marks, and when.

// At the end of its creation. One that shows in a window gets none.
void AddIndicators(clsPlayer& player);
void AddIndicators(clsMonster& monster);
void AddCompanionIndicators(clsMercenary& companion);  // besides those of a monster

void RevealIndicators(clsMonster& monster);  // bar and name, if they have waited for its fight

// A bar for a player, in the colour of the hero's side or of the other.
void CreateHpComp(clsSceneObj& player, bool isHeroSide);
void ShowTeamTitleComp(clsPlayer& player);

// Harmless for none.
void ShowLockComp(clsSceneObj* enemy, bool isLocked);
// Only monsters are marked; their bar and name then come to the front.
void ShowRemindComp(clsSceneObj* enemy, bool isShown);
