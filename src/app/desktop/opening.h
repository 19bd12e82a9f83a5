#pragma once

#include <vector>

#include "app/desktop/polygon.h"
#include "host/gui/geometry.h"

namespace desktop {

using Corners = std::array<SDL_Vertex, 4>;
Corners CornersOf(const Affine& toDevice, const Rect& box);
Rect Around(std::span<const SDL_Vertex> points);
Rect Common(const Rect& a, const Rect& b);  // of no width or height if they lie apart
Rect Around(const Rect& a, const Rect& b);

// The figures through which something shows, in device pixels.
class Opening {
 public:
  void Clear() {
    m_Figures.clear();
    m_Bounds = {};
  }
  // Less what lies outside an outer opening, if there is one.
  void Add(std::span<const SDL_Vertex> corners, const Opening* outer);

  const std::vector<Polygon>& Figures() const { return m_Figures; }
  const Rect& Bounds() const { return m_Bounds; }

 private:
  std::vector<Polygon> m_Figures;
  Rect m_Bounds;
};

}  // namespace desktop
