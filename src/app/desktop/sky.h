#pragma once

#include "app/desktop/figures.h"
#include "app/desktop/looks.h"

namespace desktop {

// What stands at the sky of a world: the sun, clouds or stars, and hills at the horizon.
void DrawSky(Figures& figures, const WorldLook& look, const Vec3& eye, const Vec3& forward,
             double seconds);

}  // namespace desktop
