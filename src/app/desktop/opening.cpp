#include "app/desktop/opening.h"

#include <algorithm>

namespace desktop {

Corners CornersOf(const Affine& toDevice, const Rect& box) {
  const auto at = [&](double x, double y) { return SDL_Vertex{ToPoint(toDevice({x, y})), {}, {}}; };
  const double right = box.x + box.w, low = box.y + box.h;
  return {at(box.x, box.y), at(right, box.y), at(right, low), at(box.x, low)};
}

Rect Around(std::span<const SDL_Vertex> points) {
  const auto x = [](const SDL_Vertex& point) { return point.position.x; };
  const auto y = [](const SDL_Vertex& point) { return point.position.y; };
  const auto [left, right] = std::ranges::minmax_element(points, {}, x);
  const auto [high, low] = std::ranges::minmax_element(points, {}, y);
  return {x(*left), y(*high), x(*right) - x(*left), y(*low) - y(*high)};
}

Rect Common(const Rect& a, const Rect& b) {
  const double x = std::max(a.x, b.x), y = std::max(a.y, b.y);
  return {x, y, std::max(0.0, std::min(a.x + a.w, b.x + b.w) - x),
          std::max(0.0, std::min(a.y + a.h, b.y + b.h) - y)};
}

Rect Around(const Rect& a, const Rect& b) {
  const double x = std::min(a.x, b.x), y = std::min(a.y, b.y);
  return {x, y, std::max(a.x + a.w, b.x + b.w) - x, std::max(a.y + a.h, b.y + b.h) - y};
}

void Opening::Add(std::span<const SDL_Vertex> corners, const Opening* outer) {
  const auto add = [this](const Polygon& figure) {
    if (figure.Corners().empty()) return;
    const Rect bounds = Around(figure.Corners());
    m_Bounds = m_Figures.empty() ? bounds : Around(m_Bounds, bounds);
    m_Figures.push_back(figure);
  };
  const Polygon whole(corners);
  if (!outer) return add(whole);
  for (const Polygon& around : outer->Figures()) {
    Polygon visible = whole;
    visible.CutTo(around);
    add(visible);
  }
}

}  // namespace desktop
