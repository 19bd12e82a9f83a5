#include "app/desktop/pictures.h"

#include <algorithm>
#include <filesystem>

#include <SDL_image.h>

#include "app/desktop/canvas.h"
#include "app/desktop/largeBlocks.h"
#include "app/desktop/worldMap.h"
#include "core/textData.h"
#include "host/host.h"

namespace desktop {

namespace {

Sdl<SDL_Surface> Decode(const std::string& data) {
  const Sdl<SDL_Surface> file(
      IMG_Load_RW(SDL_RWFromConstMem(data.data(), static_cast<int>(data.size())), 1));
  return Sdl<SDL_Surface>(file ? SDL_ConvertSurfaceFormat(file.get(), SDL_PIXELFORMAT_ARGB8888, 0)
                               : nullptr);
}

// Of a part that begins so many thirds from the left and the top, and is so many wide and high.
// None unless all its pixels are the same.
std::optional<SDL_Color> PlainColor(const SDL_Surface& picture, int left, int top, int thirds) {
  const auto row = [&](int y) {
    return reinterpret_cast<const Uint32*>(static_cast<const Uint8*>(picture.pixels) +
                                           y * picture.pitch);
  };
  const int from = left * picture.w / 3, to = ((left + thirds) * picture.w + 2) / 3;
  const int first = top * picture.h / 3, end = ((top + thirds) * picture.h + 2) / 3;
  const Uint32 color = row(first)[from];
  for (int y = first; y < end; ++y) {
    if (std::count(row(y) + from, row(y) + to, color) != to - from) return {};
  }
  return Paint(color, (color >> 24) / 255.0);
}

}  // namespace

Pictures::Pictures(SDL_Renderer* renderer) : m_Renderer(renderer) { KeepLargeBlocks(); }

const Picture& Pictures::Get(Host& host, Name path, bool grey) {
  auto& known = m_Known[grey];
  const auto picture = known.find(path);
  return picture != known.end() ? picture->second
                                : known.emplace(path, Load(host, path.Str(), grey)).first->second;
}

void Pictures::Forget() {
  for (auto& known : m_Known) known.clear();
}

Picture Pictures::Load(Host& host, const std::string& path, bool grey) const {
  Picture picture{.size = host.gui.pictures.NaturalSize(path),
                  .clear = host.gui.pictures.IsClear(path),
                  .hue = HashText(path) % 360 / 360.0};
  const auto data = host.files.Read(path);
  const auto draw = [&] {
    return host.world.IsKnown(path)
               ? DrawFromAbove(host.world.GridOf(path), Looks(host).OfWorld(Name(path)))
               : nullptr;
  };
  if (const Sdl<SDL_Surface> pixels = data ? Decode(*data) : draw()) {
    if (grey) {
      ForEachPixel(*pixels, [](int, int, Uint32& pixel) {
        const Uint32 light = Grey(Paint(pixel)).r;
        pixel = (pixel & 0xFF000000) | light << 16 | light << 8 | light;
      });
    }
    picture.plain = PlainColor(*pixels, 0, 0, 3);
    for (int i = 0; i < 9; ++i) picture.plainParts[i] = PlainColor(*pixels, i % 3, i / 3, 1);
    picture.texture.reset(SDL_CreateTextureFromSurface(m_Renderer, pixels.get()));
    SDL_SetTextureScaleMode(picture.texture.get(), SDL_ScaleModeLinear);
    return picture;
  }
  constexpr double kNameSize = 11;
  const std::string name = std::filesystem::path(path).stem().string();
  LayOutText(name, {.fontSize = kNameSize, .markup = false}, host.gui.fonts, picture.name);
  return picture;
}

}  // namespace desktop
