#pragma once

#include "world/action/actState.h"

class clsActionComp;
class clsSceneObj;

// One frame of a state, as its handler sees it.
struct StateRun {
  clsActionComp& comp;
  clsSceneObj& owner;
  ActState state;
  int frame;  // from 1
};

// Gives whether the state may end. One without a handler never does.
bool RunStateHandler(StateRun& run);

// ---- Standing and walking

bool RunIdle(StateRun& run);
bool RunMove(StateRun& run);
void Drift(clsSceneObj& owner);  // by its extra speed
