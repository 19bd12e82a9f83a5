#include "app/desktop/weather.h"

#include <cmath>

#include "app/desktop/color.h"

namespace desktop {

namespace {

// Where drops meet the ground: each time elsewhere.
void Splash(Figures& figures, const Vec3& foot, double room, double seconds, SDL_Color color) {
  constexpr int kRings = 20;
  for (int i = 0; i < kRings; ++i) {
    const double time = 3 * seconds + 0.37 * i, share = time - std::floor(time);
    const double at = i * 7.3 + std::floor(time) * 1.7;
    figures.Hoop(foot + Vec3{std::sin(at * 3.1), 0, std::sin(at * 5.3)} * (room / 2),
                 8 + 26 * share, Fade(color, 0.8 * (1 - share)));
  }
}

}  // namespace

void DrawWeather(Figures& figures, const Weather& weather, const Vec3& centre, double ground,
                 double seconds, SDL_Color color) {
  constexpr Vec3 kRoom{1500, 900, 1500};
  const bool isStreak = weather.length > 0;
  const double largest = isStreak ? 2.5 : 8;  // on the device: nothing falls onto the lens
  const auto within = [](double at, double middle, double side) {
    return middle + std::remainder(at - middle, side);
  };
  for (int i = 0; i < weather.drops; ++i) {
    const double sway = isStreak ? 0 : 30 * std::sin(seconds + i);
    const Vec3 at{within(i * 397.3 + weather.way.x * seconds + sway, centre.x, kRoom.x),
                  within(i * 211.9 + weather.way.y * seconds, centre.y, kRoom.y),
                  within(i * 613.7 + weather.way.z * seconds, centre.z, kRoom.z)};
    const auto shown = figures.OnDevice(at, weather.size);
    if (at.y < ground || !shown || shown->radius > largest) continue;
    if (isStreak) {
      figures.Line(at, at - weather.way * weather.length, weather.size, color);
    } else {
      const double side = weather.size * (0.7 + 0.15 * (i % 5));
      figures.Line(at, at + Vec3{0, side, 0}, side, color);
    }
  }
  if (isStreak) Splash(figures, {centre.x, ground, centre.z}, kRoom.x, seconds, color);
}

}  // namespace desktop
