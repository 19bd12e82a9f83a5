#pragma once

#include <vector>

#include "app/desktop/atlas.h"
#include "app/desktop/color.h"
#include "app/desktop/opening.h"

namespace desktop {

double ScaleOf(const Affine& m);
inline bool IsUpright(const Affine& m) { return m.a > 0 && m.d > 0 && m.b == 0 && m.c == 0; }

inline Uint32* RowOf(const SDL_Surface& picture, int y) {  // its pixels, as 0xAARRGGBB
  return reinterpret_cast<Uint32*>(static_cast<Uint8*>(picture.pixels) + y * picture.pitch);
}
template <class Do>  // act(x, y, pixel)
void ForEachPixel(SDL_Surface& picture, Do act) {
  for (int y = 0; y < picture.h; ++y) {
    Uint32* const row = RowOf(picture, y);
    for (int x = 0; x < picture.w; ++x) act(x, y, row[x]);
  }
}
// A white disc with soft edges; with `line` above 0 a ring of that width.
Sdl<SDL_Surface> DrawRound(int radius, int line);

// Draws figures as triangles, which go to the renderer together as long as they share a texture.
// Figures lie in a space of their own, from which an Affine leads to device pixels. Without a
// graphics card, what is opaque and of one colour is drawn several times as fast as anything else.
class Canvas {
 public:
  // `pixels` is what the renderer draws on, if it is without a graphics card and that is known.
  explicit Canvas(SDL_Renderer* renderer, SDL_Surface* pixels = nullptr);

  void SetDevice(double w, double h);  // before anything is drawn
  // What is drawn from now on shows only there. None = everywhere.
  void SetOpening(const Opening* opening) { m_Opening = opening; }

  void Triangle(const Affine& toDevice, const Vec2 (&corners)[3], SDL_Color color);
  void Fill(const Affine& toDevice, const Rect& box, SDL_Color top, SDL_Color bottom);
  void Fill(const Affine& toDevice, const Rect& box, SDL_Color color) {
    Fill(toDevice, box, color, color);
  }
  // A part of a texture whose sides are 1 long.
  void Paste(SDL_Texture* texture, const SDL_FRect& part, const Affine& toDevice, const Rect& box,
             SDL_Color top, SDL_Color bottom);
  void Paste(const Atlas::Cell& cell, const Affine& toDevice, const Rect& box, SDL_Color color) {
    Paste(atlas.Texture(), cell.part, toDevice, box, color, color);
  }
  void Disc(const Affine& toDevice, Vec2 centre, double radius, SDL_Color color);
  void Ring(const Affine& toDevice, Vec2 centre, double radius, SDL_Color color);
  // With round corners and a thin line around it.
  void Plate(const Affine& toDevice, const Rect& box, double radius, SDL_Color top,
             SDL_Color bottom, SDL_Color line);

  // A convex figure, its corners already in device pixels. Without a texture it has only colours.
  void Add(SDL_Texture* texture, std::span<const SDL_Vertex> corners);
  const Atlas::Cell& RoundCell(int radius, int line);  // see DrawRound

  void Flush();

  SDL_Renderer* const renderer;
  Atlas atlas;

 private:
  bool IsBeside(std::span<const SDL_Vertex> corners) const;  // the device, so that nothing shows
  void Band(const Rect& onDevice, SDL_Color color);
  void Append(std::span<const SDL_Vertex> corners);
  // Without a graphics card, of what has a texture:
  void Copy(const SDL_Vertex& from, const SDL_Vertex& to);  // the corners of an upright box
  bool IsTooLarge(std::span<const SDL_Vertex> corners) const;
  void AppendHalves(std::span<const SDL_Vertex> corners);

  SDL_Surface* const m_Pixels;
  std::vector<SDL_Vertex> m_Corners;
  std::vector<int> m_Order;  // three corners a triangle
  SDL_Texture* m_Texture = nullptr;
  bool m_IsOpaque = false;
  SDL_FPoint m_Device{};  // its size
  Polygon m_Reach;        // the device and a margin
  const Opening* m_Opening = nullptr;
};

}  // namespace desktop
