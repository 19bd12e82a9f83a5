#pragma once

#include <array>
#include <cstddef>
#include <utility>
#include <vector>

#include "app/desktop/sdl.h"
#include "core/closure.h"

namespace desktop {

// Pictures as large as they show. Without a graphics card it takes several times as long to stretch
// one as to copy it.
class Stretched {
 public:
  // `beforeLoss` runs before one goes that may still be waiting to be drawn.
  Stretched(SDL_Renderer* renderer, Closure<void()> beforeLoss)
      : m_Renderer(renderer), m_BeforeLoss(std::move(beforeLoss)), m_Kept(kPlaces) {}

  // A part of a picture, whose sides are 1 long, in that many pixels. None where it has as many
  // itself, nor when it is first asked for: what grows shows only once in each size.
  SDL_Texture* Get(SDL_Texture* picture, const SDL_FRect& part, int w, int h);
  void Clear();  // before a picture goes

 private:
  static constexpr std::size_t kPlaces = 1024;

  using Key = std::pair<SDL_Texture*, std::array<int, 6>>;  // its part, then the size
  static std::size_t PlaceOf(const Key& key);
  Sdl<SDL_Texture> Stretch(const Key& key) const;

  SDL_Renderer* m_Renderer;
  Closure<void()> m_BeforeLoss;
  std::vector<std::pair<Key, Sdl<SDL_Texture>>> m_Kept;  // whoever comes to a place, takes it
  int m_Pixels = 0;                                      // made since all were cleared
};

}  // namespace desktop
