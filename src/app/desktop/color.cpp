#include "app/desktop/color.h"

#include <algorithm>
#include <cmath>

namespace desktop {

namespace {

Uint8 Part(double share) { return static_cast<Uint8>(std::clamp(share, 0.0, 1.0) * 255 + 0.5); }

Uint8 Product(Uint8 a, Uint8 b) { return static_cast<Uint8>(a * b / 255); }

}  // namespace

SDL_Color Paint(std::uint32_t rgb, double alpha) {
  return {static_cast<Uint8>(rgb >> 16), static_cast<Uint8>(rgb >> 8), static_cast<Uint8>(rgb),
          Part(alpha)};
}

bool IsRgb(std::string_view word) {
  return word.size() == 6 && word.find_first_not_of("0123456789ABCDEFabcdef") == word.npos;
}

SDL_Color Tone(double hue, double saturation, double lightness) {
  const double spread = saturation * std::min(lightness, 1 - lightness);
  const auto part = [&](double shift) {
    const double k = std::fmod(shift + (hue + 1) * 12, 12);
    return Part(lightness - spread * std::clamp(std::min(k - 3, 9 - k), -1.0, 1.0));
  };
  return {part(0), part(8), part(4), 255};
}

SDL_Color Shade(SDL_Color color, double light) {
  const Uint8 part = Part(light);
  return Tint(color, {part, part, part, 255});
}

SDL_Color Lit(SDL_Color color) {
  const auto part = [](Uint8 of) {
    return static_cast<Uint8>(255 - (255 - of) * (255 - of * 4 / 5) / 255);
  };
  return {part(color.r), part(color.g), part(color.b), color.a};
}

SDL_Color Fade(SDL_Color color, double share) { return Tint(color, {255, 255, 255, Part(share)}); }

SDL_Color Tint(SDL_Color a, SDL_Color b) {
  return {Product(a.r, b.r), Product(a.g, b.g), Product(a.b, b.b), Product(a.a, b.a)};
}

SDL_Color Mix(SDL_Color a, SDL_Color b, double share) {
  const auto part = [share](int from, int to) { return Part((from + (to - from) * share) / 255); };
  return {part(a.r, b.r), part(a.g, b.g), part(a.b, b.b), a.a};
}

SDL_Color Between(SDL_Color a, SDL_Color b, double share) {
  SDL_Color mixed = Mix(a, b, share);
  mixed.a = Part((a.a + (b.a - a.a) * share) / 255);
  return mixed;
}

SDL_Color Through(SDL_Color color, SDL_Color black, SDL_Color white) {
  const auto part = [](Uint8 share, int from, int to) {
    return Part((from + (to - from) * share / 255.0) / 255);
  };
  return {part(color.r, black.r, white.r), part(color.g, black.g, white.g),
          part(color.b, black.b, white.b), Product(color.a, white.a)};
}

SDL_Color Grey(SDL_Color color) {
  const auto light = static_cast<Uint8>((color.r * 77 + color.g * 150 + color.b * 29) >> 8);
  return {light, light, light, color.a};
}

}  // namespace desktop
