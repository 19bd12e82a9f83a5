#pragma once

#include "app/desktop/figures.h"
#include "app/desktop/looks.h"
#include "app/desktop/pose.h"

class AnimNode;
class Effect;

namespace desktop {

// `ground` is the height of the land below it.
void DrawEffect(Figures& figures, Effect& effect, const EffectLook& look, double ground,
                double nowMs);

// The arc through which a blow has just gone, around whoever stands at `place`.
void DrawSweep(Figures& figures, const Transform& place, const Blow& blow, SDL_Color color);

// Where its blows are about to fall.
void DrawWarnings(Figures& figures, const AnimNode& node, double ground);

// The ground that a blow will strike, from the beginning of its clip.
void DrawLane(Figures& figures, const Blow& blow, double ground);

// What a volume covers of the ground.
void DrawFootprint(Figures& figures, const Solid& solid, double ground, SDL_Color color);

}  // namespace desktop
