#pragma once

#include <span>

#include <SDL.h>

namespace desktop {

// Fills a convex figure of one colour as SDL does without a graphics card. SDL looks at all of the
// box around each triangle, which takes it several times as long.
void FillFigure(SDL_Surface& picture, std::span<const SDL_Vertex> corners, SDL_Color color);

}  // namespace desktop
