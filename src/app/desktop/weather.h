#pragma once

#include "app/desktop/figures.h"

namespace desktop {

// What falls around a point, or rises if it falls so slowly.
struct Weather {
  int drops;
  Vec3 way;       // in a second
  double length;  // in seconds; 0 for flakes
  double size;
};
constexpr Weather kRain{160, {-120, -1500, 60}, 0.035, 2};
constexpr Weather kSnow{160, {40, -130, 20}, 0, 7};
constexpr Weather kEmbers{70, {50, 110, -20}, 0, 7};

// Each drop keeps its place in the world while the centre moves on.
void DrawWeather(Figures& figures, const Weather& weather, const Vec3& centre, double ground,
                 double seconds, SDL_Color color);

}  // namespace desktop
