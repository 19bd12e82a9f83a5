#pragma once

#include "app/desktop/glyphs.h"
#include "app/desktop/pictures.h"

namespace desktop {

// How something without a picture shows itself.
struct Placeholder {
  enum class Kind { Picture, Button, Unchecked, Pressed, Bar } kind = Kind::Picture;
  bool grey = false;
  double nameScale = 0;  // 0 = without its name
  std::uint32_t tint = 0xFFFFFF;
  double alpha = 1;
};

void DrawPlaceholder(Canvas& canvas, Glyphs& glyphs, const Picture& picture,
                     const Placeholder& look, const Affine& toDevice, const Rect& box);

}  // namespace desktop
