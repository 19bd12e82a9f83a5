#pragma once

#include <filesystem>
#include <string>

#include "host/gui/sprites.h"

// The number that a widget shows by pictures: "12", "12/180".
inline std::string DigitsIn(Node& widget) {
  std::string digits;
  if (const Ref<Sprite> glyph = widget.As<Sprite>()) {
    const std::string name = std::filesystem::path(glyph->GetTexture().Str()).stem();
    digits = name == "slash" ? "/" : name;
  }
  for (Node* const child : widget.ChildNodes()) digits += DigitsIn(*child);
  return digits;
}
