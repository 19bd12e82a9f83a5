#include "app/desktop/brush.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <random>
#include <utility>

#include "app/desktop/canvas.h"
#include "app/desktop/sheet.h"

namespace {

// Many figures, some of them partly outside.
TEST(BrushTest, FillsTheSamePixelsAsSdl) {
  constexpr int kMostOff = 2;  // of 255: older versions of SDL round down, twice
  constexpr int kWidth = 160, kHeight = 90;
  desktop::Sheet expected(kWidth, kHeight), filled(kWidth, kHeight);
  std::mt19937 random(1);
  const auto upTo = [&random](int most) { return static_cast<int>(random() % (most + 1)); };
  for (int figure = 0; figure < 300; ++figure) {
    const bool isBox = figure % 3 == 0, isTilted = figure % 3 == 1;
    const SDL_Color color{Uint8(upTo(255)), Uint8(upTo(255)), Uint8(upTo(255)),
                          Uint8(std::min(255, upTo(400)))};
    const Uint32 behind = 0xFF000000 | static_cast<Uint32>(random());
    for (const desktop::Sheet* const sheet : {&expected, &filled}) {
      SDL_FillRect(sheet->pixels.get(), nullptr, behind);
    }
    const auto corner = [&] {
      return SDL_FPoint{static_cast<float>(upTo(2 * kWidth) - kWidth / 2),
                        static_cast<float>(upTo(2 * kHeight) - kHeight / 2)};
    };
    SDL_FPoint a = corner(), b = corner(), c = corner();
    const SDL_FPoint d{a.x + c.x - b.x, a.y + c.y - b.y};
    std::array<SDL_Vertex, 4> corners{
        {{a, color, {}}, {b, color, {}}, {c, color, {}}, {d, color, {}}}};
    if (isBox) {
      if (a.x > b.x) std::swap(a.x, b.x);
      if (a.y > b.y) std::swap(a.y, b.y);
      corners = {
          {{a, color, {}}, {{b.x, a.y}, color, {}}, {b, color, {}}, {{a.x, b.y}, color, {}}}};
    }
    const std::span shown = std::span(corners).first(isBox || isTilted ? 4 : 3);
    constexpr int kOrder[] = {0, 1, 2, 0, 2, 3};
    SDL_SetRenderDrawBlendMode(expected.renderer.get(), SDL_BLENDMODE_BLEND);
    SDL_RenderGeometry(expected.renderer.get(), nullptr, shown.data(),
                       static_cast<int>(shown.size()), kOrder, shown.size() == 4 ? 6 : 3);
    SDL_RenderFlush(expected.renderer.get());
    desktop::FillFigure(*filled.pixels, shown, color);
    int off = 0;
    desktop::ForEachPixel(*expected.pixels, [&](int x, int y, Uint32 pixel) {
      const Uint32 own = desktop::RowOf(*filled.pixels, y)[x];
      for (int part = 0; part < 32; part += 8) {
        off = std::max(off, std::abs(int(own >> part & 255) - int(pixel >> part & 255)));
      }
    });
    ASSERT_LE(off, kMostOff) << "figure " << figure;
  }
}

}  // namespace
