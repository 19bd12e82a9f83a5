#include "app/desktop/placeholder.h"

#include <algorithm>
#include <cmath>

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
constexpr Shades kBackdrop{{0.35, 0.16}, {0.40, 0.07}, {0, 0}};

// Small pictures differ in colour; what is large keeps to the blues, so that a screen of many
// placeholders is calm.
double HueOf(const Picture& picture, const Placeholder& look, const Rect& box) {
  constexpr double kBlue = 0.61;
  const bool isSmall = std::max(box.w, box.h) <= 128 && look.kind == Placeholder::Kind::Picture;
  const double spread = isSmall || look.kind == Placeholder::Kind::Bar ? 1 : 0.3;
  return kBlue + (picture.hue - 0.5) * spread;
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
  const double middle = (first->cell.x + size.w) / 2;
  const Affine place{
      scale, 0, 0, scale, box.x + box.w / 2 - scale * middle, box.y + (box.h - scale * size.h) / 2};
  glyphs.Draw({first, letters.end()}, {.alpha = 0.45 * look.alpha}, toDevice * place);
}

}  // namespace

void DrawPlaceholder(Canvas& canvas, Glyphs& glyphs, const Picture& picture,
                     const Placeholder& look, const Affine& toDevice, const Rect& box) {
  if (box.w <= 0 || box.h <= 0) return;
  const bool isBackdrop = box.w >= 1200 && box.h >= 660;
  const Shades& shades = isBackdrop ? kBackdrop : kShades[static_cast<int>(look.kind)];
  const double hue = HueOf(picture, look, box);
  const SDL_Color tint = Paint(look.tint, look.alpha);
  const auto color = [&](const double(&shade)[2], double alpha) {
    const SDL_Color tone = Tone(hue, shade[0], shade[1]);
    return Tint(Fade(look.grey ? Grey(tone) : tone, alpha), tint);
  };
  const double radius = isBackdrop ? 0 : look.kind == Placeholder::Kind::Picture ? 6 : 10;
  canvas.Plate(toDevice, box, radius, color(shades.top, 1), color(shades.bottom, 1),
               color(shades.line, isBackdrop ? 0 : 0.7));
  if (look.nameScale > 0) DrawName(glyphs, picture.name, look, toDevice, box);
}

}  // namespace desktop
