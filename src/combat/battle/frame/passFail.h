#pragma once

#include "combat/battle/frame/frames.h"

// A stage is lost. A tap leaves it; so do the buttons, which then open a view to get stronger in.
StageFrame NewPassFail();
