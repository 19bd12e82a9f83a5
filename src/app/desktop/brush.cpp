#include "app/desktop/brush.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <utility>

#include "app/desktop/canvas.h"

namespace desktop {

namespace {

// SDL takes shares of 256 instead of 255, but for boxes.
struct Ink {
  SDL_Color color;
  bool isExact;
};

// Two parts of a pixel at a time.
void Blend(const Ink& ink, Uint32* pixels, int count) {
  const auto share = [isExact = ink.isExact](Uint32 two, Uint32 part) {
    two *= part;
    return (isExact ? two + 0x10001 + (two >> 8 & 0xFF00FF) : two) >> 8 & 0xFF00FF;
  };
  const SDL_Color color = ink.color;
  const Uint32 redBlue = share(Uint32(color.r) << 16 | color.b, color.a);
  const Uint32 alphaGreen = share(0xFF0000 | Uint32(color.g), color.a);
  const Uint32 rest = 255 - color.a;
  for (int i = 0; i < count; ++i) {
    pixels[i] = (share(pixels[i] & 0xFF00FF, rest) + redBlue) |
                (share(pixels[i] >> 8 & 0xFF00FF, rest) + alphaGreen) << 8;
  }
}

void FillRow(Uint32* pixels, int count, const Ink& ink) {
  const SDL_Color color = ink.color;
  if (color.a < 255) return Blend(ink, pixels, count);
  std::fill_n(pixels, count, 255u << 24 | color.r << 16 | color.g << 8 | color.b);
}

bool IsBox(std::span<const SDL_Vertex> corners) {
  if (corners.size() != 4) return false;
  const SDL_FPoint a = corners[0].position, b = corners[1].position, c = corners[2].position,
                   d = corners[3].position;
  return (a.x == b.x && b.y == c.y && c.x == d.x && d.y == a.y) ||
         (a.y == b.y && b.x == c.x && c.y == d.y && d.x == a.x);
}

// Where a side crosses the middle of a row and of those below, with 32 bits behind the point.
class Crossing {
 public:
  Crossing(SDL_Point from, SDL_Point to, int row)
      : m_Step((to.x - from.x) * kOne / std::max(1, to.y - from.y)),
        m_At(from.x * kOne + (row - from.y) * m_Step + m_Step / 2) {}

  std::int64_t After(int rows) const { return m_At + rows * m_Step; }
  // The first pixel whose middle does not lie left of it. Each step may be off by the last bit.
  int Pixel(int rows) const {
    constexpr std::int64_t kSlack = kOne >> 16;
    return static_cast<int>((After(rows) + kOne / 2 - kSlack) >> 32);
  }

 private:
  static constexpr std::int64_t kOne = std::int64_t{1} << 32;
  std::int64_t m_Step, m_At;
};

void FillTriangle(SDL_Surface& picture, std::array<SDL_Point, 3> corners, const Ink& ink) {
  std::ranges::sort(corners, {}, &SDL_Point::y);
  for (int half = 0; half < 2; ++half) {
    const SDL_Point from = corners[half], to = corners[half + 1];
    const int first = std::max(from.y, 0), end = std::min(to.y, picture.h);
    if (first >= end) continue;
    Crossing left(corners[0], corners[2], first), right(from, to, first);
    const int last = end - 1 - first;
    if (left.After(0) + left.After(last) > right.After(0) + right.After(last)) {
      std::swap(left, right);
    }
    for (int row = 0; row <= last; ++row) {
      const int x = std::max(left.Pixel(row), 0), toX = std::min(right.Pixel(row), picture.w);
      if (x < toX) FillRow(RowOf(picture, first + row) + x, toX - x, ink);
    }
  }
}

}  // namespace

void FillFigure(SDL_Surface& picture, std::span<const SDL_Vertex> corners, SDL_Color color) {
  if (color.a == 0) return;
  const auto at = [corners](std::size_t i) {
    return SDL_Point{static_cast<int>(corners[i].position.x),
                     static_cast<int>(corners[i].position.y)};
  };
  const Ink ink{color, IsBox(corners)};
  for (std::size_t i = 2; i < corners.size(); ++i) {
    FillTriangle(picture, {at(0), at(i - 1), at(i)}, ink);
  }
}

}  // namespace desktop
