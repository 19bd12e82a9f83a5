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

// For SDL_RenderCopy. Whoever has drawn it last may have left another.
inline void SetTint(SDL_Texture* texture, SDL_Color tint = {255, 255, 255, 255}) {
  SDL_SetTextureColorMod(texture, tint.r, tint.g, tint.b);
  SDL_SetTextureAlphaMod(texture, tint.a);
}

// For what there is no going on without.
template <class T>
Sdl<T> Need(T* made, const char* what) {
  if (!made) Fail(std::string(what) + ": " + SDL_GetError());
  return Sdl<T>(made);
}
