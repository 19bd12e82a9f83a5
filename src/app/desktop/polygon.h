#pragma once

#include <array>
#include <span>

#include <SDL.h>

#include "core/vec.h"

namespace desktop {

inline SDL_FPoint ToPoint(const Vec2& p) {
  return {static_cast<float>(p.x), static_cast<float>(p.y)};
}

struct Circle {  // in device pixels
  Vec2 centre;
  double radius;
};

// A convex figure in device pixels, with a colour and a place in a texture at each corner.
class Polygon {
 public:
  static constexpr std::size_t kMostCorners = 24;

  Polygon() = default;
  explicit Polygon(std::span<const SDL_Vertex> corners);

  std::span<const SDL_Vertex> Corners() const { return {m_Corners.data(), m_Count}; }
  bool Contains(std::span<const SDL_Vertex> points) const;
  void CutTo(const Polygon& window);  // keeps what lies inside

 private:
  void Add(const SDL_Vertex& corner) {
    if (m_Count < kMostCorners) m_Corners[m_Count++] = corner;
  }
  void CutTo(SDL_FPoint from, SDL_FPoint to);  // keeps what lies to the right of the way
  std::pair<SDL_FPoint, SDL_FPoint> Side(std::size_t i) const {
    return {m_Corners[i].position, m_Corners[(i + 1) % m_Count].position};
  }

  std::array<SDL_Vertex, kMostCorners> m_Corners;  // clockwise on the screen
  std::size_t m_Count = 0;
};

}  // namespace desktop
