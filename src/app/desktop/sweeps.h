#pragma once

#include "app/desktop/figures.h"
#include "app/desktop/looks.h"
#include "app/desktop/pose.h"

namespace desktop {

double SpanOf(const Solid& solid);  // half of its width and depth

// The arc through which a blow has just gone, around whoever stands at `place`.
void DrawSweep(Figures& figures, const Transform& place, const Blow& blow, const EffectLook& look);

// What streams past whoever dashes.
void DrawRush(Figures& figures, const Transform& place, SDL_Color color, double seconds);

}  // namespace desktop
