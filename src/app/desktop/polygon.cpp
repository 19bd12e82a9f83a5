#include "app/desktop/polygon.h"

#include <algorithm>
#include <utility>

namespace desktop {

namespace {

// Above 0 to the right of the way, y being down.
float SideOf(SDL_FPoint from, SDL_FPoint to, SDL_FPoint p) {
  return (to.x - from.x) * (p.y - from.y) - (to.y - from.y) * (p.x - from.x);
}

SDL_Vertex Between(const SDL_Vertex& a, const SDL_Vertex& b, float t) {
  const auto mix = [t](float from, float to) { return from + (to - from) * t; };
  const auto tint = [&mix](Uint8 from, Uint8 to) { return static_cast<Uint8>(mix(from, to)); };
  return {{mix(a.position.x, b.position.x), mix(a.position.y, b.position.y)},
          {tint(a.color.r, b.color.r), tint(a.color.g, b.color.g), tint(a.color.b, b.color.b),
           tint(a.color.a, b.color.a)},
          {mix(a.tex_coord.x, b.tex_coord.x), mix(a.tex_coord.y, b.tex_coord.y)}};
}

}  // namespace

Polygon::Polygon(std::span<const SDL_Vertex> corners) {
  for (const SDL_Vertex& corner : corners) Add(corner);
  float area = 0;
  for (std::size_t i = 0; i < m_Count; ++i) {
    const auto [from, to] = Side(i);
    area += SideOf(m_Corners[0].position, from, to);
  }
  if (area < 0) std::reverse(m_Corners.begin(), m_Corners.begin() + m_Count);
}

bool Polygon::Contains(std::span<const SDL_Vertex> points) const {
  for (std::size_t i = 0; i < m_Count; ++i) {
    const auto [from, to] = Side(i);
    for (const SDL_Vertex& point : points) {
      if (SideOf(from, to, point.position) < 0) return false;
    }
  }
  return m_Count > 0;
}

void Polygon::CutTo(const Polygon& window) {
  if (window.m_Count == 0) m_Count = 0;
  for (std::size_t i = 0; i < window.m_Count; ++i) {
    const auto [from, to] = window.Side(i);
    CutTo(from, to);
  }
}

void Polygon::CutTo(SDL_FPoint from, SDL_FPoint to) {
  const Polygon before = *this;
  m_Count = 0;
  for (std::size_t i = 0; i < before.m_Count; ++i) {
    const SDL_Vertex& a = before.m_Corners[i];
    const SDL_Vertex& b = before.m_Corners[(i + 1) % before.m_Count];
    const float sideA = SideOf(from, to, a.position), sideB = SideOf(from, to, b.position);
    if (sideA >= 0) Add(a);
    if ((sideA < 0) != (sideB < 0)) Add(Between(a, b, sideA / (sideA - sideB)));
  }
}

}  // namespace desktop
