#include "app/desktop/atlas.h"

#include <algorithm>
#include <utility>

#include <SDL_image.h>

namespace desktop {

// As one that often changes: newer versions of SDL pack others anew with most changes of their tint,
// which without a graphics card takes milliseconds a letter.
Atlas::Atlas(SDL_Renderer* renderer, Closure<void()> beforeClear)
    : m_BeforeClear(std::move(beforeClear)),
      m_Texture(Need(SDL_CreateTexture(renderer, SDL_PIXELFORMAT_ARGB8888,
                                       SDL_TEXTUREACCESS_STREAMING, kSize, kSize),
                     "texture for glyphs")) {
  SDL_SetTextureBlendMode(m_Texture.get(), SDL_BLENDMODE_BLEND);
  SDL_SetTextureScaleMode(m_Texture.get(), SDL_ScaleModeLinear);
}

void Atlas::Clear() {
  m_BeforeClear();
  m_Cells.clear();
  m_X = m_Y = m_RowHeight = 0;
}

const Atlas::Cell& Atlas::Add(std::uint64_t key, const Sdl<SDL_Surface>& picture) {
  if (!picture || picture->w >= kSize || picture->h >= kSize) return m_Cells[key] = {};
  // With an empty edge, so that no neighbour shines in.
  const int w = picture->w + 2, h = picture->h + 2;
  if (!FindRoom(w, h)) {
    Clear();
    FindRoom(w, h);
  }
  const Sdl<SDL_Surface> pixels(
      SDL_CreateRGBSurfaceWithFormat(0, w, h, 32, SDL_PIXELFORMAT_ARGB8888));
  SDL_FillRect(pixels.get(), nullptr, 0x00FFFFFF);
  SDL_SetSurfaceBlendMode(picture.get(), SDL_BLENDMODE_NONE);
  SDL_Rect inside{1, 1, picture->w, picture->h};
  SDL_BlitSurface(picture.get(), nullptr, pixels.get(), &inside);
  const SDL_Rect place{m_X, m_Y, w, h};
  SDL_UpdateTexture(m_Texture.get(), &place, pixels->pixels, pixels->pitch);
  m_X += w;

  const auto part = [](int length) { return static_cast<float>(length) / kSize; };
  return m_Cells[key] = {{part(place.x + 1), part(place.y + 1), part(picture->w), part(picture->h)},
                         static_cast<float>(picture->w),
                         static_cast<float>(picture->h)};
}

bool Atlas::FindRoom(int w, int h) {
  if (m_X + w > kSize) {
    m_X = 0;
    m_Y += std::exchange(m_RowHeight, 0);
  }
  m_RowHeight = std::max(m_RowHeight, h);
  return m_Y + h <= kSize;
}

bool Atlas::Save(SDL_Renderer* renderer, const std::string& file) const {
  const auto target = Need(
      SDL_CreateTexture(renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_TARGET, kSize, kSize),
      "picture of the atlas");
  const auto pixels = Need(
      SDL_CreateRGBSurfaceWithFormat(0, kSize, kSize, 32, SDL_PIXELFORMAT_ARGB8888), "picture");
  SDL_Texture* const before = SDL_GetRenderTarget(renderer);
  SDL_SetRenderTarget(renderer, target.get());
  SDL_SetRenderDrawColor(renderer, 0, 0, 0, 0);
  SDL_RenderClear(renderer);
  SetTint(m_Texture.get());
  SDL_RenderCopy(renderer, m_Texture.get(), nullptr, nullptr);
  SDL_RenderReadPixels(renderer, nullptr, SDL_PIXELFORMAT_ARGB8888, pixels->pixels, pixels->pitch);
  SDL_SetRenderTarget(renderer, before);
  return IMG_SavePNG(pixels.get(), file.c_str()) == 0;
}

}  // namespace desktop
