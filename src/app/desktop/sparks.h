#pragma once

#include "app/desktop/figures.h"
#include "app/desktop/looks.h"
#include "app/desktop/pose.h"

class Effect;

namespace desktop {

// `ground` is the height of the land below it.
void DrawEffect(Figures& figures, Effect& effect, const EffectLook& look, double ground,
                double nowMs);

// What streams past whoever dashes.
void DrawRush(Figures& figures, const Transform& place, SDL_Color color, double seconds);

// The arc through which a blow has just gone, around whoever stands at `place`.
void DrawSweep(Figures& figures, const Transform& place, const Blow& blow, const EffectLook& look);

}  // namespace desktop
