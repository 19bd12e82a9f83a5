#include "app/desktop/brush.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <random>
#include <utility>

#include "app/desktop/canvas.h"
#include "app/desktop/sheet.h"

namespace {

// Many figures over each other, some of them partly outside.
TEST(BrushTest, FillsTheSamePixelsAsSdl) {
  constexpr int kWidth = 160, kHeight = 90;
  desktop::Sheet expected(kWidth, kHeight), filled(kWidth, kHeight);
  for (const desktop::Sheet* const sheet : {&expected, &filled}) {
    SDL_FillRect(sheet->pixels.get(), nullptr, 0xFF336699);
  }
  std::mt19937 random(1);
  const auto upTo = [&random](int most) { return static_cast<int>(random() % (most + 1)); };
  for (int figure = 0; figure < 300; ++figure) {
    const bool isBox = figure % 3 == 0, isTilted = figure % 3 == 1;
    const SDL_Color color{Uint8(upTo(255)), Uint8(upTo(255)), Uint8(upTo(255)),
                          Uint8(std::min(255, upTo(400)))};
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
    desktop::ForEachPixel(*expected.pixels, [&](int x, int y, Uint32 pixel) {
      ASSERT_EQ(desktop::RowOf(*filled.pixels, y)[x], pixel)
          << "figure " << figure << " at " << x << " " << y;
    });
    if (HasFatalFailure()) return;
  }
}

}  // namespace
