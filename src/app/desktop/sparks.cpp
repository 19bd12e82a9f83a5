#include "app/desktop/sparks.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "app/desktop/color.h"
#include "host/scene/effect.h"

namespace desktop {

namespace {

constexpr double kTurn = 2 * std::numbers::pi;
constexpr double kWarned = 350;  // the radius of a zone and the length of a lane

Vec3 Around(double angle, double radius) {
  return {std::sin(angle) * radius, 0, std::cos(angle) * radius};
}

SDL_Color Glow(SDL_Color color) { return Mix(color, Paint(0xFFFFFF), 0.65); }

// Where and when an effect is drawn.
struct Flare {
  Figures& figures;
  Vec3 centre, foot;
  double size;
  double age;    // from 0 to 1 while it fades; 0 for a loop
  double phase;  // in seconds, for what turns
  SDL_Color color;

  void Sparks() const {
    constexpr int kRays = 7;
    figures.Ball(centre, 26 * size * (1 - age), Fade(Glow(color), 1 - age));
    for (int i = 0; i < kRays; ++i) {
      const Vec3 way = (Around(i * kTurn / kRays + centre.x, 1) + Vec3{0, i % 3 - 0.7, 0}) * size;
      figures.Spike(centre + way * (60 * age), centre + way * (35 + 60 * age), 11 * size,
                    Fade(color, 1 - age));
    }
  }

  void Orbit(double radius, double height) const {
    constexpr int kMotes = 4;
    for (int i = 0; i < kMotes; ++i) {
      const double rise = std::fmod(phase * 0.7 + 1.0 * i / kMotes, 1);
      figures.Ball(centre + Around(3 * phase + i * kTurn / kMotes, radius * size) +
                       Vec3{0, rise * height * size, 0},
                   8 * size, Fade(Glow(color), 1 - rise * rise));
    }
  }

  void Burst(double radius) const {
    const double grown = radius * (0.55 + 0.45 * std::sqrt(age));
    figures.Ball(centre, 0.8 * grown, Fade(color, 0.4 * (1 - age)));
    figures.Hoop(foot, grown, Fade(Glow(color), 1 - age));
  }

  void Bolt(const Vec3& behind, double radius) const {
    figures.Spike(centre, centre + behind * (8 * radius), 1.9 * radius, Fade(color, 0.55));
    figures.Ball(centre, radius, Glow(color));
  }

  void Bar(const Vec3& half, double width) const {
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

  // Flat, and it turns.
  void Crescent(double radius) const {
    constexpr int kSlices = 9;
    const auto edge = [&](int slice, double depth) {
      const double share = 1.0 * slice / kSlices;
      return centre + Around(14 * phase + share * kTurn * 0.6,
                             radius * (1 - depth * std::sin(share * std::numbers::pi)));
    };
    for (int i = 0; i < kSlices; ++i) {
      figures.Face(std::array{edge(i, 0), edge(i + 1, 0), edge(i + 1, 0.5), edge(i, 0.5)},
                   Fade(Glow(color), 0.9));
    }
  }

  // Of bars of light. A gate sets one wall beside the other.
  void Wall(const Vec3& along) const {
    constexpr double kBar = 64;
    constexpr Vec3 kUp{0, 240, 0};
    for (double at = -4 * kBar; at < 4 * kBar; at += kBar) {
      const Vec3 a = centre + along * at, b = a + along * kBar;
      const double alpha = (1 - age) * (0.4 + 0.12 * std::sin(4 * phase + at));
      figures.Face(std::array{a, b, b + kUp, a + kUp}, Fade(color, alpha));
      figures.Line(a, a + kUp, 6, Fade(Glow(color), 2 * alpha));
    }
  }

  void Mark(double radius) const {
    figures.Spot(foot, radius, Fade(color, 0.3 * (1 - age)));
    figures.Hoop(foot, radius * (0.95 + 0.05 * std::sin(5 * phase)), Fade(color, 1 - age));
  }

  // A pillar of light on a marked spot.
  void Portal() const {
    constexpr int kSides = 16;
    const Vec3 up{0, 300 * size, 0};
    for (int i = 0; i < kSides; ++i) {
      const Vec3 a = foot + Around(i * kTurn / kSides, 85 * size);
      const Vec3 b = foot + Around((i + 1) * kTurn / kSides, 85 * size);
      figures.Face(std::array{a, b, b + up, a + up},
                   Fade(color, 0.3 + 0.1 * std::sin(3 * phase + i * kTurn / 4)));
    }
    Mark(130 * size);
    Orbit(105, 300);
  }

  // What falls around the centre, or rises if it falls so slowly. Each drop keeps its place in the
  // world while the centre moves on.
  struct Weather {
    int drops;
    Vec3 way;       // in a second
    double length;  // in seconds; 0 for flakes
    double size;
  };
  void Fall(const Weather& weather) const {
    constexpr Vec3 kRoom{1500, 900, 1500};
    const bool isStreak = weather.length > 0;
    const double largest = isStreak ? 2.5 : 8;  // on the device: nothing falls onto the lens
    const auto within = [](double at, double middle, double side) {
      return middle + std::remainder(at - middle, side);
    };
    for (int i = 0; i < weather.drops; ++i) {
      const double sway = isStreak ? 0 : 30 * std::sin(phase + i);
      const Vec3 at{within(i * 397.3 + weather.way.x * phase + sway, centre.x, kRoom.x),
                    within(i * 211.9 + weather.way.y * phase, centre.y, kRoom.y),
                    within(i * 613.7 + weather.way.z * phase, centre.z, kRoom.z)};
      const auto shown = figures.OnDevice(at, weather.size);
      if (at.y < foot.y || !shown || shown->radius > largest) continue;
      if (isStreak) {
        figures.Line(at, at - weather.way * weather.length, weather.size, color);
      } else {
        const double side = weather.size * (0.7 + 0.15 * (i % 5));
        figures.Line(at, at + Vec3{0, side, 0}, side, color);
      }
    }
  }

  void Beam() const {
    const Vec3 up{0, 150 + 10 * std::sin(4 * phase), 0};
    figures.Spot(foot, 34, Fade(color, 0.35));
    figures.Line(foot, foot + up, 14, Fade(color, 0.25));
    figures.Line(foot, foot + up * 0.8, 5, Fade(Glow(color), 0.6));
  }

  // Out of the sky.
  void Lightning() const {
    constexpr int kBends = 8;
    Vec3 low = foot;
    for (int i = 1; i <= kBends; ++i) {
      const Vec3 high = foot + Around(2.4 * i + centre.x, 40) + Vec3{0, 120.0 * i, 0};
      figures.Line(low, high, 26, Fade(color, 0.5 * (1 - age)));
      figures.Line(low, high, 9, Fade(Glow(color), 1 - age));
      low = high;
    }
  }

  void Ray(const Vec3& ahead) const {
    const Vec3 end = centre + ahead * 2000;
    figures.Line(centre, end, 60 * size, Fade(color, 0.5 * (1 - age)));
    figures.Line(centre, end, 20 * size, Fade(Glow(color), 1 - age));
  }

  // Where something will strike.
  void Zone() const {
    figures.Spot(foot, kWarned * size, Fade(color, 0.28));
    figures.Hoop(foot, kWarned * size, Fade(color, 0.9));
  }

  void Lane(const Vec3& ahead) const {
    const Vec3 end = foot + ahead * (kWarned * size);
    const Vec3 side = Vec3{ahead.z, 0, -ahead.x} * (12.5 * size);
    figures.Face(std::array{foot - side, foot + side, end + side, end - side}, Fade(color, 0.4));
  }

  void Flame() const {
    const double flicker = std::sin(11 * phase + centre.x) + 0.6 * std::sin(17 * phase);
    const Vec3 tip{5 * std::sin(7 * phase) * size, (46 + 6 * flicker) * size, 0};
    figures.Ball(centre + Vec3{0, 14 * size, 0}, (40 + 2 * flicker) * size, Fade(color, 0.22));
    figures.Spike(centre, centre + tip, 22 * size, color);
    figures.Spike(centre, centre + tip * 0.6, 12 * size, Glow(color));
  }

  // Flat on the ground, a little above it. Whom it leads away from the camera does not hide it.
  void Arrow(const Vec3& ahead) const {
    const Vec3 notch = foot + Vec3{0, 6, 0} + ahead * (80 + 25 * std::sin(6 * phase));
    for (const double side : {-55, 55}) {
      const Vec3 barb = notch - ahead * 50 + Vec3{ahead.z, 0, -ahead.x} * side;
      figures.Face(std::array{notch, barb, notch + ahead * 150}, Fade(color, 0.9));
    }
  }
};

const Solid* AttackSolid(const Effect& effect) {
  for (const auto& [volume, solid] : effect.ClipVolumes().entries) {
    if (volume->GetKind() == VolumeKind::Attack) return &solid;
  }
  return nullptr;
}

// Half of its width and depth.
double SpanOf(const Solid& solid) {
  return solid.isBox ? std::max(solid.half[0], solid.half[2]) : solid.reach;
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

void DrawEffect(Figures& figures, Effect& effect, const EffectLook& look, double ground,
                double nowMs) {
  using Form = EffectLook::Form;
  constexpr double kFadeMs = 380, kLargestBolt = 120;
  DrawWarnings(figures, effect, ground);
  if (look.form == Form::None || look.form == Form::Shine) return;
  const Transform& place = effect.WorldTransform();
  if (look.form == Form::Sweep) {
    return DrawSweep(figures, place, NearestBlow(effect), look.color);
  }
  const Vec3 centre = place.origin + effect.GetOffset();
  const double age = effect.IsLoop() ? 0 : std::min(1.0, effect.GetTime() / kFadeMs);
  Flare flare{figures,      centre,    {centre.x, ground + 2, centre.z}, place.Scale(), age,
              nowMs / 1000, look.color};
  if (flare.size <= 0) return;
  const Vec3 behind = place.z * (1 / flare.size);

  if (const Vec3 end = effect.FirstUnit()->GetPosition(); end != Vec3()) {
    figures.Line(centre, end, 16, Fade(look.color, 0.5));
    return figures.Line(centre, end, 5, Glow(look.color));
  }
  // What can hurt shows as large as it is, for as long as it can.
  if (const Solid* const solid = AttackSolid(effect); solid && look.form != Form::Bolt) {
    flare.centre = solid->centre;
    if (look.form == Form::Crescent) return flare.Crescent(SpanOf(*solid));
    if (look.form == Form::Cross) {
      for (const int axis : {0, 1}) flare.Bar(solid->axes[axis] * solid->half[axis], 50);
      return;
    }
    if (const auto bar = BarOf(*solid); bar && look.form != Form::Burst) {
      return flare.Bar(*bar, std::min(2 * std::ranges::min(solid->half), 90.0));
    }
    if (SpanOf(*solid) <= kLargestBolt) return flare.Bolt(behind, 0.5 * SpanOf(*solid) + 6);
    DrawFootprint(figures, *solid, ground, look.color);
    flare.age = std::fmod(effect.GetTime() / kFadeMs, 1);
    return flare.Burst(std::min(SpanOf(*solid), solid->isBox ? kLargestBolt : 1e9));
  }
  if (look.form == Form::Bolt) return flare.Bolt(behind, 15 * flare.size);
  if (look.form == Form::Chain) return flare.Chain(behind, effect.GetTime());
  // As long as something lies there.
  if (look.form == Form::Beam) return flare.Beam();
  if (look.form == Form::Zone) return flare.Zone();
  if (look.form == Form::Lane) return flare.Lane(behind * -1);
  if (look.form == Form::Ring) {
    return figures.Hoop(flare.foot, 62 * flare.size, Fade(look.color, 0.7));
  }
  if (age >= 1) return;
  switch (look.form) {
    case Form::Burst: return flare.Burst(130 * flare.size);
    case Form::Wall: return flare.Wall(place.x * (1 / flare.size));
    case Form::Mark: return flare.Mark(80 * flare.size);
    case Form::Arrow: return flare.Arrow(place.z * -1);
    case Form::Portal: return flare.Portal();
    case Form::Flame: return flare.Flame();
    case Form::Lightning: return flare.Lightning();
    case Form::Ray: return flare.Ray(place.y * (1 / flare.size));
    case Form::Rain: return flare.Fall({160, {-120, -1500, 60}, 0.035, 2});
    case Form::Snow: return flare.Fall({160, {40, -130, 20}, 0, 7});
    case Form::Embers: return flare.Fall({70, {50, 110, -20}, 0, 7});
    case Form::Orb: return figures.Ball(centre + Vec3{0, 30, 0}, 22 * flare.size, look.color);
    default: return effect.IsLoop() ? flare.Orbit(48, 70) : flare.Sparks();
  }
}

void DrawSweep(Figures& figures, const Transform& place, const Blow& blow, SDL_Color color) {
  constexpr double kLeadMs = 40, kShownMs = 260;
  constexpr int kSlices = 14;
  const double age = (blow.sinceMs + kLeadMs) / kShownMs;
  if (!blow.volume || blow.volume->GetKind() != VolumeKind::Attack || age < 0 || age > 1) return;
  const Solid solid = blow.volume->GetSolid();
  const Vec3 way = solid.centre - place.origin;
  const double span = SpanOf(solid), distance = std::hypot(way.x, way.z);
  const bool isAround = distance < span / 2;
  const double arc =
      isAround ? kTurn : 2.2 * std::atan2(solid.isBox ? solid.half[0] : span, distance);
  const double turn = blow.style == 1 ? arc : -arc, outer = distance + span * (isAround ? 1 : 0.8);
  const double start = std::atan2(way.x, way.z) - turn / 2, done = std::min(1.0, 0.3 + 2.5 * age);
  const Vec3 middle = place.origin + Vec3{0, std::clamp(way.y, 30.0, 130 * place.Scale()), 0};

  // A crescent: thickest and brightest near its head.
  const auto edge = [&](int slice, bool isInner) {
    const double share = 1.0 * slice / kSlices;
    const double depth = isInner ? 0.42 * std::sin(share * share * std::numbers::pi) : 0;
    return middle + Around(start + turn * done * share, outer * (1 - depth));
  };
  for (int i = 0; i < kSlices; ++i) {
    figures.Face(std::array{edge(i, false), edge(i + 1, false), edge(i + 1, true), edge(i, true)},
                 Fade(color, (1 - age * age) * (0.25 + 0.65 * i / kSlices)));
  }
}

void DrawWarnings(Figures& figures, const AnimNode& node, double ground) {
  for (const auto& [volume, solid] : node.ClipVolumes().entries) {
    if (volume->GetKind() != VolumeKind::Warning) continue;
    DrawFootprint(figures, solid, ground, Paint(0xFF3020));
  }
}

void DrawLane(Figures& figures, const Blow& blow, double ground) {
  constexpr double kShownMs = 100;
  if (blow.volume->GetKind() != VolumeKind::Attack || blow.sinceMs > kShownMs) return;
  DrawFootprint(figures, blow.volume->GetSolid(), ground, Paint(0xFF3020));
}

void DrawFootprint(Figures& figures, const Solid& solid, double ground, SDL_Color color) {
  const Vec3 centre{solid.centre.x, ground + 2, solid.centre.z};
  if (!solid.isBox) {
    figures.Spot(centre, solid.reach, Fade(color, 0.28));
    return figures.Hoop(centre, solid.reach, Fade(color, 0.9));
  }
  const auto flat = [&](int axis) {
    return Vec3{solid.axes[axis].x, 0, solid.axes[axis].z} * solid.half[axis];
  };
  const Vec3 a = flat(0), b = flat(2);
  figures.Face(std::array{centre - a - b, centre + a - b, centre + a + b, centre - a + b},
               Fade(color, 0.4));
}

}  // namespace desktop
