#pragma once

#include "app/desktop/figures.h"
#include "app/desktop/looks.h"

class Effect;

namespace desktop {

// `ground` is the height of the land below it.
void DrawEffect(Figures& figures, Effect& effect, const EffectLook& look, double ground,
                double nowMs);

}  // namespace desktop
