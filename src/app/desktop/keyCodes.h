#pragma once

#include <SDL_keycode.h>

namespace desktop {

// Windows virtual-key code, 0 for keys that have none here.
int VirtualKey(SDL_Keycode key);

}  // namespace desktop
