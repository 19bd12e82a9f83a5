#include "app/desktop/warnings.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "app/desktop/color.h"
#include "app/desktop/motes.h"
#include "host/scene/animNode.h"

namespace desktop {

namespace {

constexpr std::uint32_t kDanger = 0xFF3020;

void DrawRound(Figures& figures, const Vec3& centre, double radius, SDL_Color color) {
  figures.Spot(centre, radius, Fade(color, 0.28));
  figures.Hoop(centre, radius, Fade(color, 0.9));
}

}  // namespace

void DrawZone(Figures& figures, const Vec3& centre, double radius, SDL_Color color) {
  constexpr int kTeeth = 16;
  constexpr double kHalf = 0.28 * kTurn / kTeeth;
  DrawRound(figures, centre, radius, color);
  for (int i = 0; i < kTeeth; ++i) {
    const double angle = i * kTurn / kTeeth;
    figures.Face(
        std::array{centre + Around(angle - kHalf, radius), centre + Around(angle + kHalf, radius),
                   centre + Around(angle, 0.86 * radius)},
        Fade(color, 0.6));
  }
}

void DrawSector(Figures& figures, const Vec3& foot, const Vec3& ahead, double radius,
                SDL_Color color) {
  constexpr int kSlices = 6;
  constexpr double kRim = 0.95, kSlice = kTurn / 4 / kSlices;
  const double start = std::atan2(ahead.x, ahead.z) - kTurn / 8;
  for (int i = 0; i < kSlices; ++i) {
    const auto at = [&](int slice, double far) {
      return foot + Around(start + slice * kSlice, far * radius);
    };
    figures.Face(std::array{foot, at(i, 1), at(i + 1, 1)}, Fade(color, 0.28));
    figures.Face(std::array{at(i, kRim), at(i, 1), at(i + 1, 1), at(i + 1, kRim)},
                 Fade(color, 0.9));
  }
}

void DrawWarnings(Figures& figures, const AnimNode& node, double ground) {
  for (const auto& [volume, solid] : node.ClipVolumes().entries) {
    if (volume->GetKind() != VolumeKind::Warning) continue;
    if (solid.isBox) {
      DrawFootprint(figures, solid, ground, Paint(kDanger));
    } else {
      DrawZone(figures, {solid.centre.x, ground + 2, solid.centre.z}, solid.reach, Paint(kDanger));
    }
  }
}

void DrawLane(Figures& figures, const AnimNode& node, const Blow& blow, double ground) {
  constexpr double kShownMs = 100;
  const bool strikes = std::ranges::any_of(
      node.ClipVolumes().entries, [&](const auto& entry) { return entry.volume == blow.volume; });
  if (blow.volume->GetKind() != VolumeKind::Attack) return;
  if (blow.sinceMs > kShownMs && !strikes) return;
  DrawFootprint(figures, blow.volume->GetSolid(), ground, Paint(kDanger));
}

void DrawFootprint(Figures& figures, const Solid& solid, double ground, SDL_Color color) {
  constexpr double kRim = 10;
  const Vec3 centre{solid.centre.x, ground + 2, solid.centre.z};
  if (!solid.isBox) return DrawRound(figures, centre, solid.reach, color);
  const auto corner = [&](int i, double inset) {
    const auto flat = [&](int axis, double sign) {
      const double half = std::max(0.0, solid.half[axis] - inset);
      return Vec3{solid.axes[axis].x, 0, solid.axes[axis].z} * (sign * half);
    };
    return centre + flat(0, i == 1 || i == 2 ? 1 : -1) + flat(2, i >= 2 ? 1 : -1);
  };
  figures.Face(std::array{corner(0, 0), corner(1, 0), corner(2, 0), corner(3, 0)},
               Fade(color, 0.35));
  for (int i = 0, next = 1; i < 4; ++i, next = (next + 1) % 4) {
    figures.Face(std::array{corner(i, 0), corner(next, 0), corner(next, kRim), corner(i, kRim)},
                 Fade(color, 0.8));
  }
}

}  // namespace desktop
