#pragma once

#include "app/desktop/figures.h"
#include "app/desktop/looks.h"
#include "app/desktop/turn.h"

namespace desktop {

// What an effect is made of: embers, ice, stars. Small pieces fly off it, and large ones stand in
// it.
class Motes {
 public:
  Motes(Figures& figures, Mote kind, SDL_Color color, double turn)
      : m_Figures(figures), m_Kind(kind), m_Color(color), m_Turn(turn) {}

  // Away from a centre, as far as that, with their share of the way from 0 to 1.
  void Scatter(const Vec3& centre, double reach, double size, double share) const;
  // Up along a body of that height, or around it, for ever.
  void Surround(const Vec3& foot, double radius, double height, double size, double phase) const;
  // Behind what flies, over that length.
  void Trail(const Vec3& head, const Vec3& behind, double length, double size, double phase) const;
  // One of them, which flies that way and has so much left of its light.
  void Draw(const Vec3& at, const Vec3& way, double size, double left) const;

  // A large one, from its root to its tip. Each has a phase of its own, in seconds.
  void Stand(const Vec3& root, const Vec3& tip, double phase, double left) const;

 private:
  void Tongue(const Vec3& root, const Vec3& tip, double phase, double left) const;

  Figures& m_Figures;
  Mote m_Kind;
  SDL_Color m_Color;
  double m_Turn;  // in radians, so that no two look the same
};

// Lightning, which jumps twenty times a second.
void DrawJag(Figures& figures, const Vec3& from, const Vec3& to, double width, double phase,
             SDL_Color color);

SDL_Color Glow(SDL_Color color);  // the hot middle of such light
SDL_Color Deep(SDL_Color color);  // its edge

}  // namespace desktop
