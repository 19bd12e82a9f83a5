#pragma once

#include "app/desktop/figures.h"
#include "app/desktop/pose.h"

class AnimNode;

namespace desktop {

// Where its blows are about to fall.
void DrawWarnings(Figures& figures, const AnimNode& node, double ground);

// The ground that a blow will strike, from the beginning of its clip to its end.
void DrawLane(Figures& figures, const AnimNode& node, const Blow& blow, double ground);

// What a volume covers of the ground.
void DrawFootprint(Figures& figures, const Solid& solid, double ground, SDL_Color color);

// What of round ground lies ahead, an eighth of a turn to both sides.
void DrawSector(Figures& figures, const Vec3& foot, const Vec3& ahead, double radius,
                SDL_Color color);

// Round ground that will be struck: teeth point into it.
void DrawZone(Figures& figures, const Vec3& centre, double radius, SDL_Color color);

}  // namespace desktop
