#pragma once

#include "app/desktop/figures.h"
#include "app/desktop/looks.h"

class Effect;

namespace desktop {

// `ground` is the height of the land below it.
void DrawEffect(Figures& figures, Effect& effect, const EffectLook& look, double ground,
                double nowMs);
// Flat, a little above the ground, with a dark rim. Close to the camera it grows no further.
void DrawArrow(Figures& figures, const Vec3& foot, const Vec3& ahead, double size, SDL_Color color,
               double nowMs);

}  // namespace desktop
