#include "app/desktop/keyCodes.h"

namespace desktop {

int VirtualKey(SDL_Keycode key) {
  constexpr struct {
    SDL_Keycode key;
    int code;
  } kCodes[] = {
      {SDLK_BACKSPACE, 8}, {SDLK_TAB, 9},       {SDLK_RETURN, 13},    {SDLK_KP_ENTER, 13},
      {SDLK_LSHIFT, 16},   {SDLK_RSHIFT, 16},   {SDLK_LCTRL, 17},     {SDLK_RCTRL, 17},
      {SDLK_LALT, 18},     {SDLK_RALT, 18},     {SDLK_ESCAPE, 27},    {SDLK_SPACE, 32},
      {SDLK_PAGEUP, 33},   {SDLK_PAGEDOWN, 34}, {SDLK_END, 35},       {SDLK_HOME, 36},
      {SDLK_LEFT, 37},     {SDLK_UP, 38},       {SDLK_RIGHT, 39},     {SDLK_DOWN, 40},
      {SDLK_INSERT, 45},   {SDLK_DELETE, 46},   {SDLK_EQUALS, 187},   {SDLK_PLUS, 187},
      {SDLK_KP_PLUS, 187}, {SDLK_MINUS, 189},   {SDLK_KP_MINUS, 189},
  };
  if (key >= SDLK_a && key <= SDLK_z) return 'A' + (key - SDLK_a);
  if (key >= SDLK_0 && key <= SDLK_9) return key;
  if (key >= SDLK_F1 && key <= SDLK_F12) return 112 + (key - SDLK_F1);
  for (const auto& [known, code] : kCodes) {
    if (known == key) return code;
  }
  return 0;
}

}  // namespace desktop
