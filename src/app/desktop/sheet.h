#pragma once

#include "app/desktop/sdl.h"

namespace desktop {

// Memory to draw on without a graphics card.
struct Sheet {
  Sheet(int w, int h)
      : pixels(
            Need(SDL_CreateRGBSurfaceWithFormat(0, w, h, 32, SDL_PIXELFORMAT_ARGB8888), "picture")),
        renderer(Need(SDL_CreateSoftwareRenderer(pixels.get()), "software renderer")) {}

  Sdl<SDL_Surface> pixels;
  Sdl<SDL_Renderer> renderer;
};

}  // namespace desktop
