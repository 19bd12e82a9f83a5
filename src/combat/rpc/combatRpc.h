#pragma once

#include "core/value.h"
#include "screen/scene/sceneObj.h"

class clsBaseFighter;

// The handlers that replay what other clients and the server have done in a fight. They keep
// nothing. A message whose scene or fighter is not there is dropped without a word.
void InstallFightHandlers();
void InstallFighterStateHandlers();
void InstallShowHandlers();

clsBaseFighter* FighterInBattle(ObjUid Uid);  // none outside the battle scene
bool IsKnownEffect(int EffectId);             // one that is not is logged
