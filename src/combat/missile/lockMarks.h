#pragma once

#include <span>

#include "core/handle.h"

class clsBaseFighter;
class Flash;

// One mark on the screen, for its caller to place and to remove.
Ref<Flash> AddLockFlash();
void PlaceLockFlash(Flash& flash, const clsBaseFighter* target);  // hidden without one

// Marks the targets of a volley on the screen, one after the other over the frames until it is
// fired. The marks follow them for a second and a half, and go with the attacker.
void ShowLockMarks(clsBaseFighter& attacker, std::span<const Ref<clsBaseFighter>> targets,
                   int DelayFrame);
