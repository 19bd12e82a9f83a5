#include "app/desktop/placeholder.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace desktop {

namespace {

// Saturation and lightness at the top and the bottom, and of the line around.
struct Shades {
  double top[2], bottom[2], line[2];
};
constexpr Shades kShades[] = {{{0.30, 0.27}, {0.32, 0.20}, {0.30, 0.48}},   // Picture
                              {{0.42, 0.46}, {0.46, 0.33}, {0.45, 0.68}},   // Button
                              {{0.34, 0.32}, {0.38, 0.24}, {0.35, 0.50}},   // Unchecked
                              {{0.46, 0.28}, {0.46, 0.36}, {0.45, 0.60}},   // Pressed
                              {{0.60, 0.60}, {0.65, 0.45}, {0.60, 0.70}}};  // Bar
constexpr Shades kIcon{{0.45, 0.40}, {0.50, 0.26}, {0.45, 0.62}};
constexpr Shades kBackdrop{{0.35, 0.16}, {0.40, 0.07}, {0, 0}};

bool IsBackdrop(const Rect& box) { return box.w >= 1200 && box.h >= 660; }

bool IsIcon(const Placeholder& look, const Rect& box) {
  const double longer = std::max(box.w, box.h), shorter = std::min(box.w, box.h);
  return look.kind != Placeholder::Kind::Bar && longer <= 128 && shorter >= 32 &&
         longer < 1.3 * shorter;
}

const Shades& ShadesOf(const Placeholder& look, const Rect& box) {
  if (IsBackdrop(box)) return kBackdrop;
  if (IsIcon(look, box) && look.kind != Placeholder::Kind::Pressed) return kIcon;
  return kShades[static_cast<int>(look.kind)];
}

// Small pictures differ in colour; what is large keeps to the blues, so that a screen of many
// placeholders is calm.
double HueOf(const Picture& picture, const Placeholder& look, const Rect& box) {
  constexpr double kBlue = 0.61;
  const bool isSmall = IsIcon(look, box) ||
                       (std::max(box.w, box.h) <= 128 && look.kind == Placeholder::Kind::Picture);
  const double spread = isSmall || look.kind == Placeholder::Kind::Bar ? 1 : 0.3;
  return kBlue + (picture.hue - 0.5) * spread;
}

// A star or a polygon, so that icons differ in more than their colour.
void DrawEmblem(Canvas& canvas, const Picture& picture, SDL_Color color, const Affine& toDevice,
                const Rect& box) {
  constexpr double kRadius = 0.29, kHollow = 0.5;
  const int kind = static_cast<int>(picture.hue * 360) % 8, points = 3 + kind / 2;
  const Vec2 centre{box.x + box.w / 2, box.y + 0.44 * box.h};
  const auto at = [&](int i) {  // twice as many as points
    const double angle = std::numbers::pi * i / points;
    const double flat = std::cos(std::numbers::pi / points);
    const double share = i % 2 == 0 ? 1 : kind % 2 == 0 ? flat : kHollow * flat;
    return centre + Vec2{std::sin(angle), -std::cos(angle)} * (kRadius * box.h * share);
  };
  for (int i = 0; i < 2 * points; ++i) canvas.Triangle(toDevice, {centre, at(i), at(i + 1)}, color);
}

// As much of the end of the name as fits: there pictures of a series differ.
void DrawName(Glyphs& glyphs, const TextLayout& name, const Placeholder& look,
              const Affine& toDevice, const Rect& box) {
  constexpr double kMargin = 4;
  const auto& [letters, size] = name;
  const double scale = look.nameScale;
  const double room = (box.w - 2 * kMargin) / scale;
  const auto first = std::ranges::find_if(
      letters, [&](const Glyph& glyph) { return size.w - glyph.cell.x <= room; });
  if (first == letters.end() || box.h < scale * size.h) return;
  const double middle = (first->cell.x + size.w) / 2, free = box.h - scale * size.h;
  const bool isIcon = IsIcon(look, box);
  const double x = box.x + box.w / 2 - scale * middle, y = box.y + (isIcon ? free - 1 : free / 2);
  glyphs.Draw({first, letters.end()}, {.alpha = (isIcon ? 0.8 : 0.45) * look.alpha},
              toDevice * Affine{scale, 0, 0, scale, x, y});
}

}  // namespace

void DrawPlaceholder(Canvas& canvas, Glyphs& glyphs, const Picture& picture,
                     const Placeholder& look, const Affine& toDevice, const Rect& box) {
  if (box.w <= 0 || box.h <= 0) return;
  const bool isBackdrop = IsBackdrop(box);
  const bool isIcon = IsIcon(look, box);
  const Shades& shades = ShadesOf(look, box);
  const double hue = HueOf(picture, look, box);
  const SDL_Color tint = Paint(look.tint, look.alpha);
  const auto color = [&](const double(&shade)[2], double alpha) {
    const SDL_Color tone = Tone(hue, shade[0], shade[1]);
    return Tint(Fade(look.grey ? Grey(tone) : tone, alpha), tint);
  };
  const double radius = isBackdrop ? 0 : look.kind == Placeholder::Kind::Picture ? 6 : 10;
  canvas.Plate(toDevice, box, radius, color(shades.top, 1), color(shades.bottom, 1),
               color(shades.line, isBackdrop ? 0 : 0.7));
  if (isIcon) DrawEmblem(canvas, picture, color({0.5, 0.8}, 0.9), toDevice, box);
  if (look.nameScale > 0) DrawName(glyphs, picture.name, look, toDevice, box);
}

}  // namespace desktop
