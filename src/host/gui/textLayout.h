#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/pool.h"
#include "host/app.h"
#include "host/gui/geometry.h"

class Fonts;

enum class TextAlign : std::uint8_t { Left = 4, Center = 5, Right = 6 };

// How a text looks and where it goes.
struct TextStyle {
  double fontSize = 14;
  std::uint32_t color = 0xFFFFFF;
  int drawType = 0;  // 1, 2 = outlined
  bool bold = false;
  bool markup = true;
  bool oneLine = false;  // it never wraps: of a longer one the end shows
  TextAlign align = TextAlign::Left;
  double wordSpace = 0;  // between letters
  double lineSpace = 0;
  Size box;  // of the label; its width wraps the text, 0 = never
  Vec2 anchor;

  friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

// One character, or one icon, in its measured cell. Places count from the label's anchor point.
struct Glyph {
  char32_t code = 0;
  int icon = -1;
  Rect cell;
  double fontSize = 0;
  std::uint32_t color = 0;
  int drawType = 0;
  bool bold = false;
};

struct TextLayout {
  PoolVector<Glyph> glyphs;  // blanks have none
  Size size;
};

// Never asks a font: half-width characters take half the size, all others the whole, combining
// marks nothing; a line is 1.2 x size high, cut down.
//
// Markup: #r new line, #n back to the style, #c and 6 hexadecimal digits colour, #s and 2 digits
// size, #l and a digit alignment, #t and a digit draw type, #w and 3 digits gap, #b bold, #e and
// 3 digits icon. Other codes stand as they are.
//
// Icons stand at the middle of their line's letters.
//
// A box counts as at least one line high. Text that fits is centred in it, higher text starts at
// its upper edge. So in a box of height 0 the first line lies on the label's position.
void LayOutText(std::string_view text, const TextStyle& style, const Fonts& fonts,
                TextLayout& layout);
