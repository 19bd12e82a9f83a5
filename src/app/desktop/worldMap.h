#pragma once

#include "app/desktop/looks.h"
#include "app/desktop/sdl.h"
#include "host/scene/walkGrid.h"

namespace desktop {

// A world from above, its far side at the top.
Sdl<SDL_Surface> DrawFromAbove(const WalkGrid& world, const WorldLook& look);

}  // namespace desktop
