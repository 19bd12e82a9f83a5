#pragma once

#include <cstdint>
#include <string_view>

#include <SDL_pixels.h>

namespace desktop {

// Shares and parts go from 0 to 1.
SDL_Color Paint(std::uint32_t rgb, double alpha = 1);
bool IsRgb(std::string_view word);  // six hexadecimal digits, as tables write a colour
SDL_Color Tone(double hue, double saturation, double lightness);
SDL_Color Shade(SDL_Color color, double light);         // darker, as opaque as before
SDL_Color Lit(SDL_Color color);                         // lighter, but no paler
SDL_Color Fade(SDL_Color color, double share);          // more transparent
SDL_Color Tint(SDL_Color a, SDL_Color b);               // both multiplied
SDL_Color Mix(SDL_Color a, SDL_Color b, double share);  // as opaque as a
SDL_Color Between(SDL_Color a, SDL_Color b, double share);
SDL_Color Grey(SDL_Color color);
// As it shows where black and white show as those two.
SDL_Color Through(SDL_Color color, SDL_Color black, SDL_Color white);

}  // namespace desktop
