#include "app/desktop/stretched.h"

#include <algorithm>
#include <cstdint>

namespace desktop {

SDL_Texture* Stretched::Get(SDL_Texture* picture, const SDL_FRect& part, int w, int h) {
  constexpr int kMostPixels = 3'000'000, kLongestSide = 1500;
  int wholeW = 0, wholeH = 0;
  SDL_QueryTexture(picture, nullptr, nullptr, &wholeW, &wholeH);
  // The same pixels as SDL takes for a figure.
  const auto width = static_cast<float>(wholeW), height = static_cast<float>(wholeH);
  const int x = static_cast<int>(part.x * width), y = static_cast<int>(part.y * height);
  const int partW = static_cast<int>((part.x + part.w) * width) - x,
            partH = static_cast<int>((part.y + part.h) * height) - y;
  if (w <= 0 || h <= 0 || partW <= 0 || partH <= 0 || (w == partW && h == partH)) return nullptr;
  if (std::max(w, h) > kLongestSide) return nullptr;  // more than is seen of it

  const Key key{picture, {x, y, partW, partH, w, h}};
  auto& [known, texture] = m_Kept[PlaceOf(key)];
  if (known != key) {
    if (texture) m_BeforeLoss();
    texture.reset();
    known = key;
  } else if (!texture) {
    if (m_Pixels + w * h > kMostPixels) Clear();
    m_Pixels += w * h;
    known = key;
    texture = Stretch(key);
  }
  return texture.get();
}

void Stretched::Clear() {
  m_BeforeLoss();
  for (auto& kept : m_Kept) kept = {};
  m_Pixels = 0;
}

std::size_t Stretched::PlaceOf(const Key& key) {
  auto hash = reinterpret_cast<std::uintptr_t>(key.first);
  for (const int number : key.second) {
    hash = (hash ^ static_cast<std::uintptr_t>(number)) * 0x9E3779B97F4A7C15;
  }
  return (hash >> 32) % kPlaces;
}

Sdl<SDL_Texture> Stretched::Stretch(const Key& key) const {
  const auto& [picture, numbers] = key;
  const auto [x, y, partW, partH, w, h] = numbers;
  Sdl<SDL_Texture> texture(
      SDL_CreateTexture(m_Renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_TARGET, w, h));
  if (!texture) return texture;
  SDL_Texture* const target = SDL_GetRenderTarget(m_Renderer);
  SDL_SetRenderTarget(m_Renderer, texture.get());
  SDL_SetTextureBlendMode(picture, SDL_BLENDMODE_NONE);
  SetTint(picture);
  const SDL_Rect part{x, y, partW, partH};
  SDL_RenderCopy(m_Renderer, picture, &part, nullptr);
  SDL_SetRenderTarget(m_Renderer, target);
  SDL_SetTextureBlendMode(picture, SDL_BLENDMODE_BLEND);
  SDL_SetTextureBlendMode(texture.get(), SDL_BLENDMODE_BLEND);
  return texture;
}

}  // namespace desktop
