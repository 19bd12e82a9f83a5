#include "app/desktop/materials.h"

#include <algorithm>

#include "app/desktop/color.h"
#include "host/scene/model.h"

namespace desktop {

namespace {

SDL_Color ColorOf(const Look::Numbers& numbers) {
  if (numbers == Look::Numbers()) return Paint(0xFFFFFF);  // none set
  const auto part = [](double share) {
    return static_cast<Uint32>(std::clamp(share, 0.0, 1.0) * 255);
  };
  return Paint(part(numbers[0]) << 16 | part(numbers[1]) << 8 | part(numbers[2]), numbers[3]);
}

SDL_Color Glowing(const Look& look, SDL_Color color, double share) {
  const auto [red, green, blue, alpha] = look.GetValue("xcolor"_n);
  const double most = std::max({red, green, blue});
  return most > 0 ? Mix(color, ColorOf({red / most, green / most, blue / most, 1}), share) : color;
}

}  // namespace

SDL_Color Dyed(const Model& model, SDL_Color color) {
  color = Tint(color, ColorOf(model.GetValue("color"_n)));
  if (model.HasMacro("M_FEATURE3"_n)) color = Mix(color, Paint(0xFFD84A), 0.3);  // does not flinch
  if (model.HasMacro("M_FEATURE2"_n)) color = Mix(color, Paint(0x9FF4FF), 0.7);  // the ghost view
  if (model.HasMacro("M_FEATURE4"_n)) color = Glowing(model, color, 0.33);       // hurt, frozen
  return model.GetBlend() == "add"_n ? Fade(color, 0.65) : color;
}

SDL_Color Dyed(const MeshElement& part, SDL_Color color) {
  const double blink = part.GetValue("tcolor"_n)[0];
  return Mix(Glowing(part, color, 0.8), Paint(0xFF2010), blink);
}

}  // namespace desktop
