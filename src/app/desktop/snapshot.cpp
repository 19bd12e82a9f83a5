#include "app/desktop/snapshot.h"

#include <algorithm>
#include <filesystem>

#include <SDL_image.h>

#include "app/desktop/painter.h"

namespace desktop {

struct Snapshot::Parts {
  explicit Parts(Size size)
      : sheet(static_cast<int>(size.w), static_cast<int>(size.h)), painter(sheet) {}

  Sheet sheet;
  Painter painter;
};

Snapshot::Snapshot(Size device) : m_Parts(std::make_unique<Parts>(device)) {}
Snapshot::~Snapshot() = default;

void Snapshot::Take(Host& host) {
  m_Parts->painter.Draw(host);
  SDL_RenderFlush(m_Parts->sheet.renderer.get());
}

void Snapshot::ReadAhead(Host& host, const Closure<bool()>& isOver) {
  m_Parts->painter.ReadAhead(host, isOver);
}

std::uint32_t Snapshot::ColorAt(int x, int y) const {
  return RowOf(*m_Parts->sheet.pixels, y)[x] & 0xFFFFFF;
}

bool Snapshot::Save(const std::string& file) const {
  const auto folder = std::filesystem::path(file).parent_path();
  std::error_code error;  // shows when the file is written
  if (!folder.empty()) std::filesystem::create_directories(folder, error);
  // On the screen, too, black is behind what one sees through.
  const Sdl<SDL_Surface> opaque(
      SDL_ConvertSurfaceFormat(m_Parts->sheet.pixels.get(), SDL_PIXELFORMAT_RGB24, 0));
  return opaque && IMG_SavePNG(opaque.get(), file.c_str()) == 0;
}

bool Snapshot::SaveSmall(const std::string& file, Size size) const {
  constexpr int kQuality = 90;
  if (size.w < 1 || size.h < 1) return false;
  SDL_Surface& whole = *m_Parts->sheet.pixels;
  const double scale = std::min(whole.w / size.w, whole.h / size.h);
  const int w = static_cast<int>(size.w * scale), h = static_cast<int>(size.h * scale);
  const SDL_Rect middle{(whole.w - w) / 2, (whole.h - h) / 2, w, h};
  const Sdl<SDL_Surface> small(SDL_CreateRGBSurfaceWithFormat(
      0, static_cast<int>(size.w), static_cast<int>(size.h), 32, whole.format->format));
  return small && SDL_SetSurfaceBlendMode(&whole, SDL_BLENDMODE_NONE) == 0 &&
         SDL_SoftStretchLinear(&whole, &middle, small.get(), nullptr) == 0 &&
         IMG_SaveJPG(small.get(), file.c_str(), kQuality) == 0;
}

}  // namespace desktop
