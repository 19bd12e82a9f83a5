#pragma once

#include <vector>

#include "app/desktop/sdl.h"
#include "core/vec.h"

namespace desktop {

// Changes the picture of the world as a whole, before the widgets are drawn over it. That is worked
// out on a small copy and blended by hand: without a graphics card the renderer takes far longer to
// blend what it stretches.
class Lens {
 public:
  explicit Lens(SDL_Renderer* renderer) : m_Renderer(renderer) {}

  void Rush();                                     // all streams away from the middle
  void Glow(SDL_Color sky, SDL_Color horizon);     // what is bright shines, but for the sky
  void Ripple(const Vec2& centre, double radius);  // a ring that bends what is behind it

 private:
  using Pixels = std::vector<Uint32>;  // 0xAARRGGBB

  // Where the renderer draws, in pixels of the screen.
  struct Frame {
    SDL_Rect place;
    float scale;  // of what is drawn
  };
  Frame GetFrame() const;
  struct Rows {
    int from, to;
  };
  void Take(const SDL_Rect& box);
  void PutBack(const SDL_Rect& box, Rows changed);

  void Shrink();
  void Blur();
  bool IsClear(int row) const;
  void Widen(const Pixels& from, int row, Pixels& to) const;
  Rows Cover();

  SDL_Renderer* const m_Renderer;
  int m_Width = 0, m_Height = 0;  // of the picture in hand
  int m_Columns = 0, m_Rows = 0;  // of its copy
  Pixels m_Picture, m_Small, m_Before;
  Pixels m_Light, m_Veil;  // of the copy: what comes to each part, and which share of it goes
  Pixels m_WideLight, m_WideVeil;
  Sdl<SDL_Texture> m_Texture;
};

}  // namespace desktop
