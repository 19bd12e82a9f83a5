#include "app/desktop/brush.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <utility>

#include "app/desktop/canvas.h"

namespace desktop {

namespace {

// Of a colour that lets something through.
class Ink {
 public:
  explicit Ink(SDL_Color color) : m_Rest(static_cast<Uint16>(255 - color.a)) {
    const Uint32 pixel = Opaque(color);
    for (std::size_t i = 0; i < kBytes; ++i) {
      m_Added[i] = Share(static_cast<Uint8>(pixel >> i % 4 * 8), color.a);
    }
  }

  static Uint32 Opaque(SDL_Color color) {
    return 255u << 24 | Uint32(color.r) << 16 | Uint32(color.g) << 8 | color.b;
  }

  // Byte by byte, as the compiler does many of those at once.
  void Blend(Uint32* pixels, int count) const {
    auto* bytes = reinterpret_cast<Uint8*>(pixels);
    const auto blend = [&](std::size_t size) {
      for (std::size_t i = 0; i < size; ++i) {
        bytes[i] = static_cast<Uint8>(Share(bytes[i], m_Rest) + m_Added[i]);
      }
    };
    for (; count >= 4; count -= 4, bytes += kBytes) blend(kBytes);
    for (; count > 0; --count, bytes += 4) blend(4);
  }

 private:
  static constexpr std::size_t kBytes = 16;

  static Uint8 Share(Uint8 part, Uint16 share) {  // of 255
    const auto product = static_cast<Uint16>(part * share);
    return static_cast<Uint8>((product + 1 + (product >> 8)) >> 8);
  }

  Uint16 m_Rest;
  std::array<Uint8, kBytes> m_Added;
};

// One of the two ways along the rim from its highest corner to the lowest.
class Flank {
 public:
  Flank(std::span<const SDL_Vertex> corners, std::size_t top, std::size_t step)
      : m_Corners(corners), m_Step(step), m_Next(top), m_To(At(top)) {}

  // The row before which the next corner comes. All up to there cross one side.
  int GoTo(int row) {
    if (m_To.y > row) return m_To.y;
    SDL_Point from;
    do {
      from = m_To;
      m_Next = (m_Next + m_Step) % m_Corners.size();
      m_To = At(m_Next);
    } while (m_To.y <= row);
    m_Slope = (m_To.x - from.x) * kOne / (m_To.y - from.y);
    m_Cross = from.x * kOne + (row - from.y) * m_Slope + m_Slope / 2 + kHalf;
    return m_To.y;
  }

  // The first pixel of this row whose middle does not lie left of it. Goes on to the next row.
  int Pixel() {
    const auto pixel = static_cast<int>(m_Cross >> 32);
    m_Cross += m_Slope;
    return pixel;
  }

 private:
  // With 32 bits behind the point. Each step may be off by the last bit.
  static constexpr std::int64_t kOne = std::int64_t{1} << 32, kHalf = kOne / 2 - (kOne >> 16);

  SDL_Point At(std::size_t i) const {
    const SDL_FPoint corner = m_Corners[i].position;
    return {static_cast<int>(corner.x), static_cast<int>(corner.y)};
  }

  std::span<const SDL_Vertex> m_Corners;
  std::size_t m_Step, m_Next;
  SDL_Point m_To;
  std::int64_t m_Slope = 0, m_Cross = 0;
};

// Hands each row of it to fill(pixels, count).
template <class Fill>
void ForEachRow(SDL_Surface& picture, std::span<const SDL_Vertex> corners, Fill fill) {
  const auto height = [](const SDL_Vertex& corner) { return static_cast<int>(corner.position.y); };
  const auto [highest, lowest] = std::ranges::minmax_element(corners, {}, height);
  const auto top = static_cast<std::size_t>(highest - corners.begin());
  const int end = std::min(height(*lowest), picture.h);
  Flank one(corners, top, 1), other(corners, top, corners.size() - 1);
  for (int row = std::max(height(*highest), 0); row < end;) {
    const int turn = std::min({one.GoTo(row), other.GoTo(row), end});
    for (; row < turn; ++row) {
      const int here = one.Pixel(), there = other.Pixel();
      const int from = std::max(std::min(here, there), 0);
      const int to = std::min(std::max(here, there), picture.w);
      if (from < to) fill(RowOf(picture, row) + from, to - from);
    }
  }
}

}  // namespace

void FillFigure(SDL_Surface& picture, std::span<const SDL_Vertex> corners, SDL_Color color) {
  if (color.a == 0) return;
  if (color.a == 255) {
    ForEachRow(picture, corners, [pixel = Ink::Opaque(color)](Uint32* pixels, int count) {
      std::fill_n(pixels, count, pixel);
    });
  } else {
    const Ink ink(color);
    ForEachRow(picture, corners, [&ink](Uint32* pixels, int count) { ink.Blend(pixels, count); });
  }
}

}  // namespace desktop
