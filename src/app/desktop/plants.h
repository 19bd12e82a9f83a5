#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include <SDL_pixels.h>
#include <nlohmann/json_fwd.hpp>

#include "core/vec.h"

namespace desktop {

// The colours that a plant may take from its world.
struct PlantColors {
  SDL_Color leaf{}, ground{}, wall{}, roof{}, fence{}, glow{};
};

// What grows or stands on the ground, as flat faces: a tree, a barrel, a gate.
struct Plant {
  struct Face {
    std::uint32_t first, count;  // of the corners
    Vec3 normal;
    SDL_Color color;
    double soft;  // 1 = it shines
  };
  struct Part {
    Vec2 aside;                  // where it stands
    std::uint32_t first, count;  // of the faces
  };

  static constexpr int kShade = 6;

  std::vector<Vec3> corners;
  std::vector<Face> faces;
  std::vector<Part> parts;
  double height = 0;
  Vec2 half;                       // of its width and depth
  std::array<Vec3, kShade> shade;  // of the ground below it
};

// Of its parts in looks.json.
Plant PlantFrom(const nlohmann::json& parts, const PlantColors& colors);

}  // namespace desktop
