#include "app/desktop/figures.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace desktop {

namespace {

constexpr double kNear = 8;  // nothing nearer is seen
constexpr int kPixels = 48;  // radius of round shapes in the atlas

// A picture laid on the ground has no perspective within it, which shows beyond this radius.
constexpr double kLargestPicture = 140;
constexpr int kSides = 40;

std::array<Vec3, kSides> CircleOnGround(const Vec3& centre, double radius) {
  std::array<Vec3, kSides> corners;
  for (int i = 0; i < kSides; ++i) {
    const double angle = 2 * std::numbers::pi * i / kSides;
    corners[i] = centre + Vec3{std::sin(angle), 0, std::cos(angle)} * radius;
  }
  return corners;
}

// Lit from the upper left.
Sdl<SDL_Surface> DrawBall() {
  Sdl<SDL_Surface> picture = DrawRound(kPixels, 0);
  ForEachPixel(*picture, [](int x, int y, Uint32& pixel) {
    const double across = (x + 0.5) / kPixels - 1, down = (y + 0.5) / kPixels - 1;
    const double out = std::sqrt(std::max(0.0, 1 - across * across - down * down));
    const double light = std::max(0.0, -0.35 * across - 0.6 * down + 0.72 * out);
    const auto part = static_cast<Uint32>(255 * std::min(1.0, 0.38 + 0.62 * light));
    pixel = (pixel & 0xFF000000) | part << 16 | part << 8 | part;
  });
  return picture;
}

}  // namespace

double Figures::Away(const Vec3& point) const {
  const double x = point.x - m_View.eye.x, z = point.z - m_View.eye.z;
  return x * x + z * z;
}

Vec3 Figures::ToView(const Vec3& point) const {
  const Vec3 way = point - m_View.eye;
  return {math::dot(way, m_View.right), math::dot(way, m_View.up), math::dot(way, m_View.forward)};
}

Vec2 Figures::Project(const Vec3& p) const {
  const double half = p.z * m_View.halfHeight;
  return m_View.toDevice({p.x / (half * m_View.aspect), -p.y / half});
}

double Figures::Down(const Vec3& point) const {
  const Vec3 p = ToView(point);
  return std::clamp(0.5 - p.y / (2 * std::max(p.z, kNear) * m_View.halfHeight), 0.0, 1.0);
}

std::optional<Figures::Circle> Figures::OnDevice(const Vec3& centre, double radius) const {
  const Vec3 middle = ToView(centre);
  if (middle.z < kNear) return {};
  const Vec2 from = Project(middle), to = Project(middle + Vec3{radius, 0, 0});
  return Circle{from, std::hypot(to.x - from.x, to.y - from.y)};
}

Vec3 Figures::Across(const Vec3& from, const Vec3& to) const {
  const Vec3 across = math::cross(to - from, (from + to) * 0.5 - m_View.eye);
  return across == Vec3() ? across : math::normalize(across);
}

const Atlas::Cell& Figures::BallCell() {
  return m_Canvas.atlas.Get(Atlas::Key(Atlas::Kind::Ball, 0), DrawBall);
}

void Figures::AddCorner(const Vec3& inView, SDL_Color color, SDL_FPoint part) {
  m_Corners.push_back({ToPoint(Project(inView)), m_Grey ? Grey(color) : color, part});
}

void Figures::Close(std::size_t first, double away, double depth, SDL_Texture* texture) {
  const std::size_t count = m_Corners.size() - first;
  m_Items.push_back({m_Standing.value_or(away), depth, texture, static_cast<std::uint32_t>(first),
                     static_cast<std::uint32_t>(count)});
}

void Figures::Face(std::span<const Vec3> corners, SDL_Color color) {
  const std::size_t first = m_Corners.size();
  double away = 0, depth = 0;
  Vec3 before = ToView(corners.back());
  for (const Vec3& corner : corners) {
    const Vec3 p = ToView(corner);
    away = std::max(away, Away(corner));
    depth += p.z / static_cast<double>(corners.size());
    if ((p.z < kNear) != (before.z < kNear)) {  // the side comes from behind or goes there
      const Vec3 cut = before + (p - before) * ((kNear - before.z) / (p.z - before.z));
      AddCorner(cut, color);
    }
    if (p.z >= kNear) AddCorner(p, color);
    before = p;
  }
  if (m_Corners.size() > first) Close(first, away, depth, nullptr);
}

void Figures::Box(const Solid& box, SDL_Color color) {
  for (int axis = 0; axis < 3; ++axis) {
    const Vec3 a = box.axes[(axis + 1) % 3] * box.half[(axis + 1) % 3];
    const Vec3 b = box.axes[(axis + 2) % 3] * box.half[(axis + 2) % 3];
    for (const double side : {-1.0, 1.0}) {
      const Vec3 out = box.axes[axis] * side;
      const Vec3 middle = box.centre + out * box.half[axis];
      if (math::dot(out, middle - m_View.eye) >= 0) continue;  // seen from behind
      const double light = 0.72 + 0.28 * out.y - 0.12 * out.x;
      Face(std::array{middle - a - b, middle + a - b, middle + a + b, middle - a + b},
           Shade(color, std::min(1.0, light)));
    }
  }
}

void Figures::Quad(const Atlas::Cell& cell, const Vec3& centre, const Vec3& across,
                   const Vec3& down, SDL_Color color) {
  const Vec3 corners[] = {ToView(centre - across - down), ToView(centre + across - down),
                          ToView(centre + across + down), ToView(centre - across + down)};
  if (std::ranges::any_of(corners, [](const Vec3& p) { return p.z < kNear; })) return;
  const auto& [x, y, w, h] = cell.part;
  const SDL_FPoint parts[] = {{x, y}, {x + w, y}, {x + w, y + h}, {x, y + h}};
  const std::size_t first = m_Corners.size();
  for (int i = 0; i < 4; ++i) AddCorner(corners[i], color, parts[i]);
  // What lies flat is under all that stands on it.
  const double away =
      down.y == 0 ? std::max(Away(centre + down), Away(centre - down)) : Away(centre);
  Close(first, away, ToView(centre).z, m_Canvas.atlas.Texture());
}

void Figures::Ball(const Vec3& centre, double radius, SDL_Color color) {
  Quad(BallCell(), centre, m_View.right * radius, m_View.up * -radius, color);
}

void Figures::Ring(const Vec3& centre, double radius, SDL_Color color) {
  Quad(m_Canvas.RoundCell(kPixels, 4), centre, m_View.right * radius, m_View.up * -radius, color);
}

void Figures::Spot(const Vec3& centre, double radius, SDL_Color color) {
  if (radius <= kLargestPicture) {
    return Quad(m_Canvas.RoundCell(kPixels, 0), centre, {radius, 0, 0}, {0, 0, -radius}, color);
  }
  const auto rim = CircleOnGround(centre, radius);
  for (int i = 0, before = kSides - 1; i < kSides; before = i++) {
    Face(std::array{centre, rim[before], rim[i]}, color);
  }
}

void Figures::Hoop(const Vec3& centre, double radius, SDL_Color color) {
  if (radius <= kLargestPicture) {
    return Quad(m_Canvas.RoundCell(kPixels, 3), centre, {radius, 0, 0}, {0, 0, -radius}, color);
  }
  constexpr double kWidth = 14;
  const auto outer = CircleOnGround(centre, radius),
             inner = CircleOnGround(centre, radius - kWidth);
  for (int i = 0, before = kSides - 1; i < kSides; before = i++) {
    Face(std::array{outer[before], outer[i], inner[i], inner[before]}, color);
  }
}

void Figures::Line(const Vec3& from, const Vec3& to, double width, SDL_Color color) {
  const Vec3 side = Across(from, to) * (width / 2);
  Face(std::array{from - side, from + side, to + side, to - side}, color);
}

void Figures::Spike(const Vec3& foot, const Vec3& tip, double width, SDL_Color color) {
  const Vec3 side = Across(foot, tip) * (width / 2);
  Face(std::array{foot - side, foot + side, tip}, color);
}

// The middle row of the ball's picture, drawn out between two balls.
void Figures::Limb(const Vec3& from, const Vec3& to, double radius, SDL_Color color) {
  const std::size_t first = m_Items.size();
  Ball(from, radius, color);
  Ball(to, radius, color);
  Atlas::Cell row = BallCell();
  row.part.y += row.part.h / 2;
  row.part.h = 0;
  const Vec3 middle = (from + to) * 0.5, side = Across(from, to);
  Quad(row, middle, side * std::copysign(radius, math::dot(side, m_View.right)), middle - from,
       color);
  for (Item& item : std::span(m_Items).subspan(first)) {
    item.away = m_Standing.value_or(Away(middle));
    item.depth = ToView(middle).z;
  }
}

void Figures::Draw() {
  std::ranges::stable_sort(m_Items, [](const Item& a, const Item& b) {
    return a.away != b.away ? a.away > b.away : a.depth > b.depth;
  });
  for (const Item& item : m_Items) {
    m_Canvas.Add(item.texture, std::span(m_Corners).subspan(item.first, item.count));
  }
  m_Items.clear();
  m_Corners.clear();
}

}  // namespace desktop
