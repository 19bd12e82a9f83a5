#pragma once

#include <numbers>

#include "app/desktop/figures.h"
#include "app/desktop/looks.h"

namespace desktop {

constexpr double kTurn = 2 * std::numbers::pi, kGoldenAngle = 2.39996;
constexpr Vec3 kUp{0, 1, 0};

// The small things that fly off an effect and tell of what it is made: embers, ice, stars.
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

 private:
  Figures& m_Figures;
  Mote m_Kind;
  SDL_Color m_Color;
  double m_Turn;  // in radians, so that no two look the same
};

SDL_Color Glow(SDL_Color color);  // the hot middle of such light
SDL_Color Deep(SDL_Color color);  // its edge
Vec3 Around(double angle, double radius);

}  // namespace desktop
