#include "app/desktop/brush.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <utility>

#include "app/desktop/canvas.h"

namespace desktop {

namespace {

// Two parts of a pixel at a time.
void Blend(SDL_Color color, Uint32* pixels, int count) {
  const auto pair = [color](Uint8 high, Uint8 low) {
    return Uint32(high * color.a / 255) << 16 | Uint32(low * color.a / 255);
  };
  const auto left = [rest = Uint32(255 - color.a)](Uint32 two) {
    two *= rest;
    return (two + 0x10001 + (two >> 8 & 0xFF00FF)) >> 8 & 0xFF00FF;  // each over 255
  };
  const Uint32 redBlue = pair(color.r, color.b), alphaGreen = pair(255, color.g);
  for (int i = 0; i < count; ++i) {
    pixels[i] = (left(pixels[i] & 0xFF00FF) + redBlue) |
                (left(pixels[i] >> 8 & 0xFF00FF) + alphaGreen) << 8;
  }
}

void FillRow(Uint32* pixels, int count, SDL_Color color) {
  if (color.a < 255) return Blend(color, pixels, count);
  std::fill_n(pixels, count, 255u << 24 | color.r << 16 | color.g << 8 | color.b);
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

void FillTriangle(SDL_Surface& picture, std::array<SDL_Point, 3> corners, SDL_Color color) {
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
      if (x < toX) FillRow(RowOf(picture, first + row) + x, toX - x, color);
    }
  }
}

}  // namespace

void FillFigure(SDL_Surface& picture, std::span<const SDL_Vertex> corners, SDL_Color color) {
  const auto at = [corners](std::size_t i) {
    return SDL_Point{static_cast<int>(corners[i].position.x),
                     static_cast<int>(corners[i].position.y)};
  };
  for (std::size_t i = 2; i < corners.size(); ++i) {
    FillTriangle(picture, {at(0), at(i - 1), at(i)}, color);
  }
}

}  // namespace desktop
