#pragma once

#include <span>
#include <vector>

#include "app/desktop/polygon.h"
#include "app/desktop/sdl.h"

namespace desktop {

// Changes the picture of the world as a whole, before the widgets are drawn over it. That is worked
// out on a small copy and blended by hand: without a graphics card the renderer takes far longer to
// blend what it stretches.
class Lens {
 public:
  explicit Lens(SDL_Renderer* renderer) : m_Renderer(renderer) {}

  void Rush();  // all streams away from the middle
  // What is bright in these lights shines, if it is brighter than the land can be.
  void Glow(std::span<const Circle> lights, int land);
  void Ripple(const Circle& ring);  // it bends what is behind it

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
  void MakeRoom(const SDL_Rect& screen);
  void Take(const Frame& frame, const SDL_Rect& box);
  const Uint32* Taken(int row) const;
  // The rows of the box that have changed, each as draw(row, pixels) makes it.
  template <class Draw>
  void PutBack(const Frame& frame, const SDL_Rect& box, Rows changed, Draw drawRow);

  void Shrink();
  void Blur();
  bool IsClear(int row) const;
  void Widen(const Pixels& from, int row, Pixels& to) const;
  void Cover(const Frame& frame);

  SDL_Renderer* const m_Renderer;
  int m_Width = 0, m_Height = 0;  // of the picture in hand
  int m_Columns = 0, m_Rows = 0;  // of its copy
  Sdl<SDL_Surface> m_Picture;
  Pixels m_Small;
  Pixels m_Light, m_Veil;  // of the copy: what comes to each part, and which share of it goes
  Pixels m_WideLight, m_WideVeil;
  Sdl<SDL_Texture> m_Texture;
};

}  // namespace desktop
