#pragma once

#include <SDL_pixels.h>

class MeshElement;
class Model;

namespace desktop {

// A colour as the materials of a model show it, or those of a part that can be broken off.
SDL_Color Dyed(const Model& model, SDL_Color color);
SDL_Color Dyed(const MeshElement& part, SDL_Color color);

}  // namespace desktop
