#include "app/desktop/pictures.h"

#include <filesystem>

#include <SDL_image.h>

#include "app/desktop/canvas.h"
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

}  // namespace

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
  if (const Sdl<SDL_Surface> pixels = data ? Decode(*data) : nullptr) {
    if (grey) {
      ForEachPixel(*pixels, [](int, int, Uint32& pixel) {
        const Uint32 light = Grey(Paint(pixel)).r;
        pixel = (pixel & 0xFF000000) | light << 16 | light << 8 | light;
      });
    }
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
