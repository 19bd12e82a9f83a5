#pragma once

#include <memory>
#include <string>

#include <SDL.h>

#include "core/error.h"

struct SdlFree {
  void operator()(SDL_Window* window) const { SDL_DestroyWindow(window); }
  void operator()(SDL_Renderer* renderer) const { SDL_DestroyRenderer(renderer); }
  void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
  void operator()(SDL_Texture* texture) const { SDL_DestroyTexture(texture); }
};

// Owns what SDL has made.
template <class T>
using Sdl = std::unique_ptr<T, SdlFree>;

// For what there is no going on without.
template <class T>
Sdl<T> Need(T* made, const char* what) {
  if (!made) Fail(std::string(what) + ": " + SDL_GetError());
  return Sdl<T>(made);
}
