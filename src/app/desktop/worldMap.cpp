#include "app/desktop/worldMap.h"

#include <algorithm>
#include <vector>

#include "app/desktop/color.h"
#include "app/desktop/relief.h"

namespace desktop {

namespace {

struct Ground {
  bool isOpen;
  double height;
  SDL_Color color;
};

// In the colours of its land, the open ones lighter, so that marks show on it.
Ground GroundAt(const WalkGrid& world, const WorldLook& look, WalkGrid::Cell cell) {
  constexpr double kTerrace = 48, kTower = 500;
  const Vec2 place = WalkGrid::Centre(cell);
  const int block = world.GetBlock(place.x, place.y);
  const double height = world.Height(place.x, place.y).value_or(0);
  const auto share = [height](double most) { return std::clamp(height / most, 0.0, 1.0); };
  if (block == 0) {
    const SDL_Color ground = Mix(look.ground, look.verge, 0.5 * Patch(cell));
    return {true, height, Mix(ground, Paint(0xFFFFFF), 0.2 + 0.15 * share(kTerrace))};
  }
  if (block < WalkGrid::kFixed) return {false, height, Shade(look.fence, 0.8)};
  const bool isWater = height <= 0 && look.water.a > 0;
  const SDL_Color color = isWater ? look.water : height <= 0 ? look.verge : look.roof;
  return {false, height, Shade(color, 0.55 + 0.3 * share(kTower))};
}

}  // namespace

Sdl<SDL_Surface> DrawFromAbove(const WalkGrid& world, const WorldLook& look) {
  constexpr int kLongerSide = 512;
  constexpr double kStep = 48;  // from which on an edge shows
  const int side = std::clamp(kLongerSide / std::max(world.Width(), world.Depth()), 2, 10);
  const int edge = side / 4 + 1;
  Sdl<SDL_Surface> picture(SDL_CreateRGBSurfaceWithFormat(
      0, world.Width() * side, world.Depth() * side, 32, SDL_PIXELFORMAT_ARGB8888));
  const SDL_Color wayEnd = Shade(look.wall, 0.3);
  std::vector<Ground> grounds;
  grounds.reserve(static_cast<std::size_t>(world.Width()) * world.Depth());
  for (WalkGrid::Cell cell; cell.z < world.Depth(); ++cell.z) {
    for (cell.x = 0; cell.x < world.Width(); ++cell.x) {
      grounds.push_back(GroundAt(world, look, cell));
    }
  }

  for (WalkGrid::Cell cell; cell.z < world.Depth(); ++cell.z) {
    for (cell.x = 0; cell.x < world.Width(); ++cell.x) {
      const Ground& here = grounds[world.Place(cell)];
      const int left = cell.x * side, top = (world.Depth() - 1 - cell.z) * side;
      const auto fill = [&](const SDL_Rect& part, SDL_Color color) {
        const Uint32 pixel = 0xFF000000 | Uint32(color.r) << 16 | Uint32(color.g) << 8 | color.b;
        for (int y = part.y; y < part.y + part.h; ++y) {
          std::fill_n(RowOf(*picture, y) + part.x, part.w, pixel);
        }
      };
      const auto meet = [&](int stepX, int stepZ, const SDL_Rect& part) {
        const WalkGrid::Cell next{cell.x + stepX, cell.z + stepZ};
        if (!world.IsInside(next)) return;
        const Ground& there = grounds[world.Place(next)];
        if (here.isOpen && !there.isOpen) fill(part, wayEnd);
        if (!here.isOpen && there.height > here.height + kStep) fill(part, Shade(here.color, 0.8));
      };
      fill({left, top, side, side}, here.color);
      meet(-1, 0, {left, top, edge, side});
      meet(1, 0, {left + side - edge, top, edge, side});
      meet(0, 1, {left, top, side, edge});
      meet(0, -1, {left, top + side - edge, side, edge});
    }
  }
  return picture;
}

}  // namespace desktop
