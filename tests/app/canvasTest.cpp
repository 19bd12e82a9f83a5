#include "app/desktop/canvas.h"

#include <SDL_image.h>
#include <gtest/gtest.h>

#include <numbers>

#include "app/desktop/sheet.h"
#include "support/testFolder.h"

namespace {

// Without a graphics card SDL lets large pictures go wrong in ways of its own: some it leaves out,
// others end the program.
TEST(CanvasTest, ALargePictureShowsHoweverItLies) {
  constexpr int kWidth = 1280, kHeight = 720;
  constexpr Uint32 kRed = 0xFFFF0000, kBlue = 0xFF0000FF;
  const desktop::Sheet sheet(kWidth, kHeight), halves(kWidth, kHeight);
  desktop::ForEachPixel(*halves.pixels,
                        [](int x, int, Uint32& pixel) { pixel = x < kWidth / 2 ? kRed : kBlue; });
  const Sdl<SDL_Texture> picture(
      SDL_CreateTextureFromSurface(sheet.renderer.get(), halves.pixels.get()));
  desktop::Canvas canvas(sheet.renderer.get(), sheet.pixels.get());
  canvas.SetDevice(kWidth, kHeight);

  const auto turned = [](double degrees) {
    const double angle = degrees * std::numbers::pi / 180, c = std::cos(angle), s = std::sin(angle);
    return Affine{c, s, -s, c, kWidth / 2, kHeight / 2};
  };
  desktop::Opening slanted;
  slanted.Add(desktop::CornersOf(turned(30), {-300, -200, 600, 400}), nullptr);
  const struct {
    const char* label;
    Affine toDevice;
    const desktop::Opening* opening = nullptr;
    Uint32 left = kRed, right = kBlue;
  } cases[] = {{"upright", turned(0)},
               {"mirrored", {-1, 0, 0, 1, kWidth / 2, kHeight / 2}, nullptr, kBlue, kRed},
               {"turned", turned(10)},
               {"turned round", turned(180), nullptr, kBlue, kRed},
               {"cut", turned(0), &slanted}};
  for (const auto& [label, toDevice, opening, left, right] : cases) {
    SDL_FillRect(sheet.pixels.get(), nullptr, 0xFF000000);
    canvas.SetOpening(opening);
    const SDL_Color white{255, 255, 255, 255};
    canvas.Paste(picture.get(), {0, 0, 1, 1}, toDevice,
                 {-kWidth / 2, -kHeight / 2, kWidth, kHeight}, white, white);
    canvas.Flush();
    SDL_RenderFlush(sheet.renderer.get());
    for (const int y : {200, 300, 420, 500}) {
      const Uint32* const row = desktop::RowOf(*sheet.pixels, y);
      EXPECT_EQ(row[kWidth / 2 - 100], left) << label << " " << y;
      EXPECT_EQ(row[kWidth / 2 + 100], right) << label << " " << y;
    }
  }
}

TEST(CanvasTest, TheSavedAtlasLacksTheTintOfWhatWasDrawnLast) {
  const desktop::Sheet sheet(100, 100);
  desktop::Canvas canvas(sheet.renderer.get(), sheet.pixels.get());
  canvas.SetDevice(100, 100);
  canvas.Disc({}, {50, 50}, 20, {255, 0, 0, 40});
  const TestFolder folder;
  const std::string file = folder / "atlas.png";
  ASSERT_TRUE(canvas.atlas.Save(sheet.renderer.get(), file));
  const Sdl<SDL_Surface> saved(IMG_Load(file.c_str()));
  const Sdl<SDL_Surface> picture(
      SDL_ConvertSurfaceFormat(saved.get(), SDL_PIXELFORMAT_ARGB8888, 0));
  Uint32 strongest = 0;
  desktop::ForEachPixel(
      *picture, [&strongest](int, int, Uint32 pixel) { strongest = std::max(strongest, pixel); });
  EXPECT_EQ(strongest, 0xFFFFFFFF);
}

}  // namespace
