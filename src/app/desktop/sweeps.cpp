#include "app/desktop/sweeps.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "app/desktop/color.h"
#include "app/desktop/motes.h"
#include "host/scene/animNode.h"

namespace desktop {

double SpanOf(const Solid& solid) {
  return solid.isBox ? std::max(solid.half[0], solid.half[2]) : solid.reach;
}

void DrawSweep(Figures& figures, const Transform& place, const Blow& blow, const EffectLook& look) {
  constexpr double kLeadMs = 40, kShownMs = 280;
  constexpr int kSlices = 14, kSparks = 5;
  const double age = (blow.sinceMs + kLeadMs) / kShownMs;
  if (!blow.volume || blow.volume->GetKind() != VolumeKind::Attack || age < 0 || age > 1) return;
  const Solid solid = blow.volume->GetSolid();
  const Vec3 way = solid.centre - place.origin;
  const double span = SpanOf(solid), distance = std::hypot(way.x, way.z);
  const bool isAround = distance < span / 2;
  const double arc =
      isAround ? kTurn : 2.2 * std::atan2(solid.isBox ? solid.half[0] : span, distance);
  const double turn = blow.style == 1 ? arc : -arc, outer = distance + span * (isAround ? 1 : 0.8);
  const double ahead = std::atan2(way.x, way.z), done = std::min(1.0, 0.3 + 2.5 * age);
  const Vec3 middle = place.origin + Vec3{0, std::clamp(way.y, 30.0, 130 * place.Scale()), 0};
  if (!figures.IsSeen(middle, 1.2 * outer)) return;
  const double slope = isAround ? 0 : std::min(0.3 * outer, 0.7 * (middle.y - place.origin.y));

  // At the lens it would hide the fight.
  const double filled = outer / figures.Largest(middle, 1);
  const double left = (1 - age * age) * std::clamp(2 - 2.5 * filled, 0.3, 1.0);

  // A crescent, from low to high: thickest and brightest near its head, with a white edge.
  const auto at = [&](double share, double out) {
    const double angle = turn * (done * share - 0.5);
    return middle + Around(ahead + angle, outer * out) +
           kUp * (slope * std::sin(std::clamp(angle, -kTurn / 4, kTurn / 4)));
  };
  for (int i = 0; i < kSlices; ++i) {
    const double from = 1.0 * i / kSlices, to = 1.0 * (i + 1) / kSlices;
    const double shown = left * (0.15 + 0.8 * from);
    const auto band = [&](double rim, double depth, SDL_Color paint) {
      const auto thick = [](double share) { return std::sin(share * share * std::numbers::pi); };
      figures.Face(std::array{at(from, 1 - rim * thick(from)), at(to, 1 - rim * thick(to)),
                              at(to, 1 - depth * thick(to)), at(from, 1 - depth * thick(from))},
                   paint);
    };
    band(0.12, 0.46, Fade(look.color, 0.75 * shown));
    band(0, 0.14, Fade(Glow(look.color), shown));
  }
  const Motes motes{figures, look.mote, look.color, ahead};
  for (int i = 0; i < kSparks; ++i) {
    const double share = 1 - 0.16 * i;
    const Vec3 from = at(share, 0.9), out = math::normalize(from - middle + kUp * (0.3 * outer));
    motes.Draw(from + out * (age * (40 + 20 * (i % 3))), out, 34 - 4 * i, 1 - age);
  }
}

void DrawRush(Figures& figures, const Transform& place, SDL_Color color, double seconds) {
  constexpr int kStreaks = 7;
  for (int i = 0; i < kStreaks; ++i) {
    const double share = std::fmod(5 * seconds + 0.37 * i, 1);
    const Vec3 aside = place.x * (34 * std::sin(2.4 * i)) + place.y * (25.0 + 22 * i);
    const Vec3 head = place.origin + aside + place.z * (20 + 90 * share);
    figures.Spike(head, head + place.z * (130 + 90 * share), 9 * place.Scale(),
                  Fade(Lit(color), 0.75 * (1 - share)));
  }
}

}  // namespace desktop
