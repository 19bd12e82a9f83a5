#include "app/desktop/sparks.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "app/desktop/color.h"
#include "app/desktop/motes.h"
#include "app/desktop/sweeps.h"
#include "app/desktop/warnings.h"
#include "app/desktop/weather.h"
#include "host/scene/effect.h"

namespace desktop {

namespace {

constexpr double kWarned = 350;  // the radius of a zone and the length of a lane

// Where and when an effect is drawn.
struct Flare {
  Figures& figures;
  Vec3 centre, foot;
  double size;
  double age;    // from 0 to 1 while it fades; 0 for a loop
  double phase;  // in seconds, for what turns
  double turn;   // in radians, so that no two look the same
  const EffectLook& look;
  SDL_Color color = look.color;
  Motes motes{figures, look.mote, color, turn};

  // A star that is gone at once, and what flies off it.
  void Sparks() const {
    const double flash = std::max(0.0, 1 - 2.2 * age);
    figures.Light(centre, 120 * size, Fade(color, 0.7 * (1 - age)));
    figures.Star(centre, (50 + 60 * std::sqrt(age)) * size, 8, turn, Fade(color, flash));
    figures.Star(centre, (36 + 40 * std::sqrt(age)) * size, 8, turn, Fade(Glow(color), flash));
    motes.Scatter(centre, 120 * size, 24 * size, age);
  }

  // Of a blade.
  void Cut() const {
    const double left = 1 - age, tilt = std::sin(turn) > 0 ? 0.9 : -0.9, length = 70 + 90 * age;
    figures.Light(centre, 80 * size, Fade(color, 0.6 * left));
    figures.Star(centre, length * size, 2, tilt, Fade(color, left));
    figures.Star(centre, 0.7 * length * size, 2, tilt, Fade(Glow(color), left));
    motes.Scatter(centre, 90 * size, 20 * size, age);
  }

  // Around whoever carries it.
  void Aura(double radius, double height) const {
    figures.Pool(foot, 1.2 * radius * size, Fade(color, 0.11));
    motes.Surround(centre, radius * size, height * size, 28 * size, phase + turn);
  }

  // Plates of light that circle whoever it guards.
  void Shield() const {
    constexpr int kPlates = 3, kCorners = 6;
    constexpr double kHeight = 100, kAway = 78;
    const Vec3 middle = centre + kUp * (std::max(0.0, foot.y + kHeight - centre.y) * size);
    for (int i = 0; i < kPlates; ++i) {
      const double angle = 0.9 * phase + i * kTurn / kPlates;
      const Vec3 plate = middle + Around(angle, kAway * size), aside = Around(angle + kTurn / 4, 1);
      const auto hexagon = [&](double half) {
        std::array<Vec3, kCorners> corners;
        for (int corner = 0; corner < kCorners; ++corner) {
          const double way = corner * kTurn / kCorners;
          corners[corner] = plate + (aside * (0.8 * std::sin(way)) + kUp * (1.15 * std::cos(way))) *
                                        (half * size);
        }
        return corners;
      };
      figures.Face(hexagon(32), Fade(Glow(color), 0.3));
      figures.Face(hexagon(26), Fade(color, 0.35));
    }
    figures.Pool(foot, 90 * size, Fade(color, 0.11));
  }

  void Burst(double radius) const {
    const double left = 1 - age, grown = radius * (0.55 + 0.45 * std::sqrt(age));
    figures.Pool(foot, 1.15 * grown, Fade(color, 0.16 * left));
    figures.Hoop(foot, grown, Fade(Glow(color), left));
    figures.Light(centre, std::min(1.3 * grown, 200.0), Fade(Glow(color), 0.8 * left));
    Bloom(grown, std::min(1.0, 2.5 * left));
    motes.Scatter(centre, 1.2 * radius, std::min(0.28 * radius, 44.0), age);
  }

  // Ground on which it strikes on and on.
  void Ground(double radius) const {
    figures.Pool(foot, radius, Fade(color, 0.14));
    figures.Light(centre, std::min(1.2 * radius, 200.0), Fade(color, 0.5));
    Bloom(radius, 0.9);
    motes.Surround(foot, 0.7 * radius, 130, 26, phase);
  }

  // What stands in the middle of a burst: the larger it is, the more of it.
  void Bloom(double radius, double shown) const {
    constexpr double kLargest = 130;
    const double unit = std::min(radius, kLargest), spread = radius > unit ? 0.9 : 0.5;
    if (look.mote == Mote::Breeze) return Whirl(0.9 * unit, radius, shown);
    const bool isRay = look.mote == Mote::Bolt;  // out of the middle
    const bool isLight = !isRay && !IsSolid();   // along the rim
    const int count = isRay ? 8 : 7 + static_cast<int>((radius - unit) / 16);
    for (int i = 0; i < count; ++i) {
      const double angle = turn + i * kTurn / count, high = 0.6 + 0.2 * (i % 3);
      const Vec3 out = Around(angle, 1);
      if (isRay) {
        motes.Stand(centre, centre + out * (radius * high) + kUp * ((high - 0.7) * unit),
                    phase + 0.37 * i, shown);
      } else if (isLight) {
        const Vec3 rim = foot + out * (0.9 * radius);
        motes.Stand(rim, rim + kUp * (1.6 * high * unit), phase + 0.37 * i, shown);
      } else {  // these fill the circle evenly
        const Vec3 root =
            foot + Around(turn + i * kGoldenAngle, spread * radius * std::sqrt((i + 0.5) / count));
        motes.Stand(root, root + out * (Leaning() * unit) + kUp * (high * unit), phase + 0.37 * i,
                    shown);
      }
    }
    if (IsSolid()) return;
    figures.Star(centre, 0.9 * unit, 8, turn, Fade(Glow(color), std::max(0.0, 1 - 2 * age)));
  }

  // Whether its pieces fill the ground, in place of shining.
  bool IsSolid() const {
    return look.mote == Mote::Shard || look.mote == Mote::Stone || look.mote == Mote::Ember ||
           look.mote == Mote::Bubble || look.mote == Mote::Wisp;
  }
  double Leaning() const {
    return look.mote == Mote::Shard || look.mote == Mote::Stone ? 0.5 : 0.1;
  }

  // An exclamation mark, which pops up.
  void Alarm(double ms) const {
    constexpr double kGrownMs = 100, kShownMs = 800, kLargest = 0.001;
    if (ms >= kShownMs) return;
    const double unit = std::min(size, figures.Largest(centre, kLargest)) *
                        std::min(1.0, 0.4 + 0.6 * ms / kGrownMs);
    const Vec3 low = centre + kUp * (32 * unit), high = centre + kUp * (84 * unit);
    const Vec3 side = figures.Across(low, high) * unit;
    for (const double rim : {4.0, 0.0}) {  // a dark one first
      const SDL_Color paint = rim > 0 ? Shade(color, 0.2) : color;
      const Vec3 out = kUp * (rim * unit);
      figures.Disc(centre + kUp * (16 * unit), (8 + rim) * unit, paint);
      figures.Face(std::array{low - out - side * (5 + rim), high + out - side * (11 + rim),
                              high + out + side * (11 + rim), low - out + side * (5 + rim)},
                   paint);
    }
  }

  // Around the feet of whoever is caught in it.
  void Engulf() const {
    constexpr int kPieces = 7;
    for (int i = 0; i < kPieces; ++i) {
      const Vec3 out = Around(i * kTurn / kPieces, 1);
      const Vec3 root = foot + out * (46 * size);
      motes.Stand(root, root - out * (8 * size) + kUp * ((90 + 30 * (i % 3)) * size),
                  phase + 0.37 * i, 0.8);
    }
    figures.Pool(foot, 80 * size, Fade(color, 0.11));
  }

  // What strikes along a line, from one of its ends to the other.
  void Strike(const Vec3& half, double width) const {
    const Vec3 from = centre - half, to = centre + half;
    const bool stands = std::abs(half.y) > std::hypot(half.x, half.z);
    if (look.mote == Mote::Bolt) {
      for (const double share : {1.0, 0.6}) {
        DrawJag(figures,
                stands ? centre + Vec3{half.x, std::abs(half.y), half.z} * (2 * share) : from,
                stands ? foot : to, 0.16 * width * share, phase + share, color);
      }
      return;
    }
    if (look.mote == Mote::Breeze && stands) return Whirl(2 * std::abs(half.y), width, 1);
    if (!IsSolid() || (look.mote == Mote::Ember && !stands)) return Bar(half, width);
    if (stands) return motes.Stand(foot, foot + kUp * (2 * std::abs(half.y)), phase, 1);
    constexpr double kStep = 55;
    const double length = 2 * math::distance3({}, half);
    const int count = static_cast<int>(length / kStep);
    for (int i = 0; i < count; ++i) {
      const Vec3 at = from + half * (2 * (i + 0.5) / count);
      const Vec3 root{at.x, foot.y, at.z};
      const Vec3 aside = figures.Across(from, to) * (i % 2 ? 0.3 : -0.3);
      motes.Stand(root + aside * width, root + aside * (2 * width) + kUp * (70 + 25 * (i % 3)),
                  phase + 0.37 * i, 1);
    }
  }

  // Rings of wind, the wider the higher.
  void Whirl(double height, double radius, double shown) const {
    constexpr int kRings = 6, kSlices = 6;
    constexpr double kSlice = 0.6;
    for (int ring = 0; ring < kRings; ++ring) {
      const double share = (ring + 0.5) / kRings, out = radius * (0.3 + 0.7 * share);
      const Vec3 low = foot + kUp * (share * height), thick = kUp * (0.09 * height);
      for (int i = 0; i < kSlices; ++i) {
        const double angle = (14 - 5 * share) * phase + 2.1 * ring + kSlice * i;
        const Vec3 a = low + Around(angle, out), b = low + Around(angle + kSlice, out);
        figures.Face(std::array{a, b, b + thick, a + thick},
                     Fade(Lit(color), 0.7 * shown * (i + 1) / kSlices));
      }
    }
  }

  void Bolt(const Vec3& behind, double radius) const {
    const double length = 60 + 4 * radius;  // a large one would fill the picture
    if (!figures.IsSeen(centre, length)) return;
    if (look.mote == Mote::Stone) {
      static const Turned kRock{BallOf({}, 1, 0.75)};
      figures.Turn(Transform::Of(centre, {5 * phase, turn, 3 * phase}, 1.4 * radius), kRock, color);
      return motes.Trail(centre, behind, 0.6 * length, 1.2 * radius, phase);
    }
    figures.Pool(foot, 2.6 * radius, Fade(color, 0.1));
    figures.Light(centre, 2.6 * radius, color);
    figures.Spike(centre, centre + behind * length, 1.6 * radius, Fade(Deep(color), 0.5));
    figures.Spike(centre, centre + behind * (0.6 * length), 1.1 * radius, Fade(Glow(color), 0.8));
    motes.Trail(centre, behind, length, 1.3 * radius, phase);
    if (look.mote == Mote::Shard) {
      return figures.Shard(centre + behind * (2 * radius), centre - behind * (2 * radius),
                           1.5 * radius, color);
    }
    figures.Disc(centre, radius, color);
    figures.Disc(centre, 0.7 * radius, Glow(color));
  }

  // With a head, and a streak behind it.
  void Dart(const Vec3& behind) const {
    const Vec3 neck = centre + behind * (34 * size), end = centre + behind * (120 * size);
    figures.Spike(neck, centre + behind * (420 * size), 18 * size, Fade(Glow(color), 0.5));
    figures.Line(neck, end, 9 * size, Shade(color, 0.6));
    figures.Shard(neck, centre - behind * (26 * size), 32 * size, color);
  }

  // It comes down by the time at which it strikes.
  void Meteor(double msLeft) const {
    constexpr double kMs = 600, kHeight = 1100;
    if (msLeft < 0 || msLeft > kMs) return;
    const Vec3 way = math::normalize(Vec3{0.35, 1, 0.2});
    Flare falling = *this;
    falling.centre = foot + way * (kHeight * msLeft / kMs);
    falling.Bolt(way, 42 * size);
  }

  void Bar(const Vec3& half, double width) const {
    if (look.form == EffectLook::Form::Cut) {  // a thrust
      figures.Shard(centre - half, centre + half, width, Fade(color, 0.6));
      return figures.Shard(centre - half * 0.9, centre + half * 0.9, width / 3, Glow(color));
    }
    figures.Line(centre - half, centre + half, width, Fade(color, 0.5));
    figures.Line(centre - half, centre + half, width / 3, Glow(color));
  }

  // Link by link, from where it was thrown.
  void Chain(const Vec3& behind, double ms) const {
    constexpr double kSpeed = 1.6, kLink = 45;
    for (double way = 0; way < kSpeed * ms; way += kLink) {
      figures.Ball(centre + behind * way, 14, way == 0 ? Glow(color) : color);
    }
  }

  // Flat, and it turns. Its afterimages follow it.
  void Blade(const Vec3& behind, double radius) const {
    for (const double ago : {2.0, 1.0, 0.0}) {
      Crescent(centre + behind * (0.6 * radius * ago), radius, 14 * phase - 0.5 * ago,
               1 / (1 + 2 * ago));
    }
  }

  // A blade of light, which only flies ahead.
  void Wave(const Vec3& behind, double radius) const {
    const double ahead = std::atan2(-behind.x, -behind.z) - 0.3 * kTurn;
    for (const double ago : {2.0, 1.0, 0.0}) {
      Crescent(centre + behind * (radius * (0.6 + 0.3 * ago)), radius, ahead, 1 / (1 + 2 * ago));
    }
  }

  void Crescent(const Vec3& middle, double radius, double start, double shown) const {
    constexpr int kSlices = 9;
    const auto edge = [&](int slice, double depth) {
      const double share = 1.0 * slice / kSlices;
      return middle + Around(start + share * kTurn * 0.6,
                             radius * (1 - depth * std::sin(share * std::numbers::pi)));
    };
    for (int i = 0; i < kSlices; ++i) {
      const auto band = [&](double from, double to, SDL_Color paint) {
        figures.Face(std::array{edge(i, from), edge(i + 1, from), edge(i + 1, to), edge(i, to)},
                     paint);
      };
      band(0.15, 0.6, Fade(color, 0.7 * shown));
      if (shown == 1) band(0, 0.2, Glow(color));
    }
  }

  // Of bars of light. A gate sets one wall beside the other.
  void Wall(const Vec3& along) const {
    constexpr double kBar = 64;
    constexpr Vec3 kHeight{0, 240, 0};
    for (double at = -4 * kBar; at < 4 * kBar; at += kBar) {
      const Vec3 a = centre + along * at, b = a + along * kBar;
      const double alpha = (1 - age) * (0.6 + 0.12 * std::sin(4 * phase + at));
      Veil(a, b, kHeight, alpha);
      figures.Line(a, a + kHeight * 0.7, 6, Fade(Glow(color), 2 * alpha));
      figures.Line(a, b, 10, Fade(Glow(color), 2 * alpha));
    }
  }

  // Thinner and thinner towards its upper edge.
  void Veil(const Vec3& a, const Vec3& b, const Vec3& height, double alpha) const {
    constexpr int kBands = 3;
    for (int i = 0; i < kBands; ++i) {
      const Vec3 low = height * (1.0 * i / kBands), high = height * (1.0 * (i + 1) / kBands);
      figures.Face(std::array{a + low, b + low, b + high, a + high},
                   Fade(color, alpha * (kBands - i) / kBands));
    }
  }

  // A circle with a compass rose in it, which turns.
  void Mark(double radius) const {
    constexpr int kPoints = 8;
    const double shown = 1 - age;
    figures.Pool(foot, radius, Fade(color, 0.14 * shown));
    figures.Hoop(foot, radius * (0.95 + 0.05 * std::sin(5 * phase)), Fade(color, shown));
    figures.Hoop(foot, 0.62 * radius, Fade(Glow(color), 0.6 * shown));
    for (int i = 0; i < kPoints; ++i) {
      const double angle = 0.6 * phase + i * kTurn / kPoints, tip = i % 2 ? 0.6 : 0.9;
      const auto at = [&](double aside, double far) {
        return foot + Around(angle + aside, far * radius);
      };
      figures.Face(std::array{at(0, 0.2), at(-0.2, 0.42), at(0, tip), at(0.2, 0.42)},
                   Fade(Glow(color), 0.55 * shown));
    }
  }

  // A place to be in: light rises from its rim.
  void Area(double radius) const {
    constexpr int kRays = 24;
    figures.Pool(foot, radius, Fade(color, 0.16));
    for (int i = 0; i < kRays; ++i) {
      const Vec3 rim = foot + Around(i * kTurn / kRays, radius);
      figures.Spike(rim, rim + kUp * (60 + 25 * std::sin(4 * phase + 2.4 * i)), 14,
                    Fade(color, 0.6));
    }
  }

  // A pillar of light on a marked spot.
  void Portal() const {
    constexpr int kSides = 12;
    for (int i = 0; i < kSides; ++i) {
      Veil(foot + Around(i * kTurn / kSides, 85 * size),
           foot + Around((i + 1) * kTurn / kSides, 85 * size), kUp * (300 * size),
           0.32 + 0.1 * std::sin(3 * phase + i * kTurn / 4));
    }
    Mark(130 * size);
    motes.Surround(foot, 100 * size, 300 * size, 24 * size, phase);
  }

  void Beam() const {
    const Vec3 up = kUp * (170 + 10 * std::sin(4 * phase));
    figures.Pool(foot, 48, Fade(color, 0.2));
    figures.Spike(foot, foot + up, 26, Fade(color, 0.4));
    figures.Spike(foot, foot + up * 0.8, 10, Fade(Glow(color), 0.8));
    figures.Star(foot + kUp * 26, 20 + 6 * std::sin(6 * phase + foot.x), 4, 0, Glow(color));
  }

  // Out of the sky.
  void Lightning() const {
    constexpr int kBranches = 4;
    DrawJag(figures, foot + Vec3{60, 950, 0}, foot, 10, phase, Fade(color, 1 - age));
    for (int i = 0; i < kBranches; ++i) {
      DrawJag(figures, foot, foot + Around(turn + i * kTurn / kBranches, 150), 6, phase,
              Fade(color, 1 - age));
    }
    figures.Pool(foot, 170, Fade(color, 0.25 * (1 - age)));
  }

  void Ray(const Vec3& ahead) const {
    const Vec3 end = centre + ahead * 2000;
    figures.Line(centre, end, 60 * size, Fade(color, 0.5 * (1 - age)));
    figures.Line(centre, end, 20 * size, Fade(Glow(color), 1 - age));
  }

  // Where something will strike.
  void Zone() const { DrawZone(figures, foot, kWarned * size, color); }

  void Lane(const Vec3& ahead) const {
    const Vec3 end = foot + ahead * (kWarned * size);
    const Vec3 side = Vec3{ahead.z, 0, -ahead.x} * (12.5 * size);
    figures.Face(std::array{foot - side, foot + side, end + side, end - side}, Fade(color, 0.4));
  }

  void Flame() const {
    const double flicker = std::sin(11 * phase + centre.x) + 0.6 * std::sin(17 * phase);
    const Vec3 tip{5 * std::sin(7 * phase) * size, (50 + 6 * flicker) * size, 0};
    figures.Light(centre + kUp * (14 * size), (90 + 4 * flicker) * size, Fade(color, 0.7));
    figures.Shard(centre, centre + tip, 30 * size, color, 0.2);
    figures.Spike(centre, centre + tip * 0.6, 14 * size, Glow(color));
  }
};

const Solid* AttackSolid(const Effect& effect) {
  for (const auto& [volume, solid] : effect.ClipVolumes().entries) {
    if (volume->GetKind() == VolumeKind::Attack) return &solid;
  }
  return nullptr;
}

// From the middle to the end of what is at least twice as long or high as it is wide.
std::optional<Vec3> BarOf(const Solid& solid) {
  if (!solid.isBox) return {};
  const auto longest = std::ranges::max_element(solid.half) - solid.half;
  for (int axis = 0; axis < 3; ++axis) {
    if (axis != longest && 2 * solid.half[axis] > solid.half[longest]) return {};
  }
  return solid.axes[longest] * solid.half[longest];
}

}  // namespace

void DrawArrow(Figures& figures, const Vec3& foot, const Vec3& ahead, double size, SDL_Color color,
               double nowMs) {
  constexpr double kLong = 90, kLargest = 0.05;
  const double half = std::min(kLong * size, figures.Largest(foot, kLargest));
  const Vec3 middle = foot + kUp * 6 + ahead * (0.3 * half * std::sin(6 * nowMs / 1000));
  const Vec3 aside = Vec3{ahead.z, 0, -ahead.x} * (0.55 * half);
  for (const double share : {1.25, 1.0}) {
    const SDL_Color paint = share > 1 ? Fade(Shade(color, 0.35), 0.6) : Fade(color, 0.95);
    const Vec3 notch = middle - ahead * (0.5 * half * share), tip = middle + ahead * (half * share);
    for (const double side : {-share, share}) {
      figures.Face(std::array{notch, middle + aside * side - ahead * (half * share), tip}, paint);
    }
  }
}

void DrawEffect(Figures& figures, Effect& effect, const EffectLook& look, double ground,
                double nowMs) {
  using Form = EffectLook::Form;
  constexpr double kFadeMs = 380, kLargestBolt = 120;
  constexpr double kRing = 62;
  constexpr double kLongest = 0.6;  // the age of a burst that still strikes
  DrawWarnings(figures, effect, ground);
  if (look.form == Form::None || look.form == Form::Shine) return;
  const Transform& place = effect.WorldTransform();
  if (look.form == Form::Sweep) {
    return DrawSweep(figures, place, NearestBlow(effect), look);
  }
  const Vec3 centre = place.origin + effect.GetOffset();
  const double age = effect.IsLoop() ? 0 : std::min(1.0, effect.GetTime() / kFadeMs);
  Flare flare{figures,
              centre,
              {centre.x, ground + 2, centre.z},
              place.Scale(),
              age,
              nowMs / 1000,
              std::fmod((nowMs - effect.GetTime()) * 0.01, kTurn),
              look};
  if (flare.size <= 0) return;
  const Vec3 behind = place.z * (1 / flare.size);

  if (const Vec3 end = effect.FirstUnit()->GetPosition(); end != Vec3()) {
    if (look.mote == Mote::Bolt) {
      return DrawJag(figures, centre, end, 7, flare.phase, look.color);
    }
    figures.Line(centre, end, 16, Fade(look.color, 0.5));
    return figures.Line(centre, end, 5, Glow(look.color));
  }
  // What can hurt shows as large as it is, for as long as it can.
  const bool isShot = look.form == Form::Bolt || look.form == Form::Dart;
  if (const Solid* const solid = AttackSolid(effect); solid && !isShot) {
    flare.centre = solid->centre;
    if (look.form == Form::Crescent) return flare.Blade(behind, SpanOf(*solid));
    if (look.form == Form::Wave) return flare.Wave(behind, SpanOf(*solid));
    if (look.form == Form::Cross) {
      for (const int axis : {0, 1}) flare.Bar(solid->axes[axis] * solid->half[axis], 50);
      return;
    }
    if (const auto bar = BarOf(*solid); bar && look.form != Form::Burst) {
      return flare.Strike(*bar, std::min(2 * std::ranges::min(solid->half), 90.0));
    }
    if (SpanOf(*solid) <= kLargestBolt) return flare.Bolt(behind, 0.5 * SpanOf(*solid) + 6);
    DrawFootprint(figures, *solid, ground, look.color);
    if (effect.IsLoop()) return flare.Ground(SpanOf(*solid));
    flare.age = std::clamp(NearestBlow(effect).sinceMs / kFadeMs, 0.0, kLongest);
    return flare.Burst(SpanOf(*solid));
  }
  if (look.form == Form::Bolt) return flare.Bolt(behind, 15 * flare.size);
  if (look.form == Form::Dart) return flare.Dart(behind);
  if (look.form == Form::Meteor) return flare.Meteor(-NearestBlow(effect).sinceMs);
  if (look.form == Form::Engulf) return flare.Engulf();
  if (look.form == Form::Chain) return flare.Chain(behind, effect.GetTime());
  if (look.form == Form::Alarm) return flare.Alarm(effect.IsLoop() ? 100 : effect.GetTime());
  // As long as something lies there.
  if (look.form == Form::Beam) return flare.Beam();
  if (look.form == Form::Zone) return flare.Zone();
  if (look.form == Form::Lane) return flare.Lane(behind * -1);
  if (look.form == Form::Sector) {
    return DrawSector(figures, flare.foot, behind * -1, kWarned * flare.size, look.color);
  }
  if (look.form == Form::Ring || look.form == Form::Area) {
    if (look.form == Form::Area) flare.Area(kRing * flare.size);
    return figures.Hoop(flare.foot, kRing * flare.size, Fade(look.color, 0.7));
  }
  if (age >= 1) return;
  const auto fall = [&](const Weather& weather) {
    DrawWeather(figures, weather, centre, flare.foot.y, flare.phase, look.color);
  };
  switch (look.form) {
    case Form::Burst: return flare.Burst(130 * flare.size);
    case Form::Wall: return flare.Wall(place.x * (1 / flare.size));
    case Form::Mark: return flare.Mark(80 * flare.size);
    case Form::Portal: return flare.Portal();
    case Form::Flame: return flare.Flame();
    case Form::Lightning: return flare.Lightning();
    case Form::Ray: return flare.Ray(place.y * (1 / flare.size));
    case Form::Rain: return fall(kRain);
    case Form::Snow: return fall(kSnow);
    case Form::Embers: return fall(kEmbers);
    case Form::Orb:
      figures.Light(centre + kUp * 30, 60 * flare.size, Fade(look.color, 0.8));
      return figures.Disc(centre + kUp * 30, 22 * flare.size, Lit(look.color));
    case Form::Cut: return flare.Cut();
    case Form::Shield: return effect.IsLoop() ? flare.Shield() : flare.Sparks();
    default:
      if (!figures.IsSeen(centre, 200 * flare.size)) return;
      return effect.IsLoop() ? flare.Aura(58, 150) : flare.Sparks();
  }
}

}  // namespace desktop
