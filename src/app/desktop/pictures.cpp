#include "app/desktop/pictures.h"

#include <algorithm>
#include <filesystem>

#include <SDL_image.h>

#include "app/desktop/canvas.h"
#include "app/desktop/scenePainter.h"
#include "app/desktop/worldMap.h"
#include "core/textData.h"
#include "host/host.h"

namespace desktop {

namespace {

constexpr double kMostPixels = 26e6;  // of all together, each of 4 bytes

Sdl<SDL_Surface> Decode(const std::string& data) {
  const Sdl<SDL_Surface> file(
      IMG_Load_RW(SDL_RWFromConstMem(data.data(), static_cast<int>(data.size())), 1));
  return Sdl<SDL_Surface>(file ? SDL_ConvertSurfaceFormat(file.get(), SDL_PIXELFORMAT_ARGB8888, 0)
                               : nullptr);
}

// Of a part that begins so many thirds from the left and the top, and is so many wide and high.
// None unless all its pixels are the same.
std::optional<SDL_Color> PlainColor(const SDL_Surface& picture, int left, int top, int thirds) {
  const int from = left * picture.w / 3, to = ((left + thirds) * picture.w + 2) / 3;
  const int first = top * picture.h / 3, end = ((top + thirds) * picture.h + 2) / 3;
  const Uint32 color = RowOf(picture, first)[from];
  for (int y = first; y < end; ++y) {
    const Uint32* const row = RowOf(picture, y);
    if (std::count(row + from, row + to, color) != to - from) return {};
  }
  return Paint(color, (color >> 24) / 255.0);
}

}  // namespace

Pictures::Pictures(SDL_Renderer* renderer, ScenePainter& scene)
    : m_Renderer(renderer), m_Scene(scene) {
  IMG_Init(IMG_INIT_JPG | IMG_INIT_PNG);  // or the first picture would wait for these libraries
}

const Picture& Pictures::Get(Host& host, Name path, bool grey) {
  const auto [known, isNew] = m_Known[grey].try_emplace(path);
  Picture& picture = known->second;
  if (!isNew && picture.scenes == 0) return picture;
  const std::optional<std::string> data = host.files.Read(path.Str());
  const std::size_t file = data ? std::hash<std::string>()(*data) : 0;
  if (isNew || !data || picture.file != file) {
    picture = Load(host, path.Str(), data, grey);
    picture.file = file;
  }
  picture.scenes = 0;
  return picture;
}

double Pictures::Pixels() const {
  double sum = 0;
  for (const auto& known : m_Known) {
    for (const auto& [path, picture] : known) sum += picture.size.w * picture.size.h;
  }
  return sum;
}

void Pictures::ReadAhead(Host& host, const Closure<bool()>& isOver) {
  if (!m_Ahead) {
    m_Ahead = host.files.List("res");
    std::ranges::sort(*m_Ahead, {}, [&host](const std::string& path) {
      const Size size = host.gui.pictures.NaturalSize(path);
      return std::pair(path.starts_with("res/loading/"), size.w * size.h);
    });
  }
  if (m_Ahead->empty() || Pixels() > kMostPixels) return;
  for (; !m_Ahead->empty() && !isOver(); m_Ahead->pop_back()) Get(host, m_Ahead->back());
}

// The next scene shows many of the same pictures, and so does the way back. To see that a file is
// the same takes far less time than to decode it. So only those go for which there is no room,
// first of all whatever has not been seen for the longest time.
void Pictures::Forget() {
  int oldest = 0;
  for (auto& known : m_Known) {
    for (auto& [path, picture] : known) oldest = std::max(oldest, ++picture.scenes);
  }
  for (; oldest > 1 && Pixels() > kMostPixels; --oldest) {
    for (auto& known : m_Known) {
      std::erase_if(known, [oldest](const auto& entry) { return entry.second.scenes >= oldest; });
    }
  }
}

Picture Pictures::Load(Host& host, const std::string& path, const std::optional<std::string>& data,
                       bool grey) const {
  Picture picture{.size = host.gui.pictures.NaturalSize(path),
                  .clear = host.gui.pictures.IsClear(path),
                  .hue = HashText(path) % 360 / 360.0};
  const auto draw = [&] {
    return host.world.IsKnown(path)
               ? DrawFromAbove(host.world.GridOf(path), m_Scene.GetLooks(host).OfWorld(Name(path)))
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
