/*
 * Turns UTF-8 text with # codes into glyphs that have their places, broken into lines that fit the
 * box. Run takes codes and characters off the front, and a pen sets each cell, counted from the
 * start of its line. StartCell remembers the last place where the line may end, and Wrap goes back
 * to it when the next cell does not fit. EndLine then aligns the finished line and gives it its
 * height, and Place finally moves everything to the anchor point.
 */
#include "host/gui/textLayout.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <iterator>

#include "host/gui/fonts.h"

namespace {

// Both ends belong to the range.
struct Range {
  char32_t first;
  char32_t last;
};

// In order.
constexpr Range kCombining[] = {{0x0300, 0x036F}, {0x0483, 0x0489}, {0x1AB0, 0x1AFF},
                                {0x1DC0, 0x1DFF}, {0x200B, 0x200F}, {0x20D0, 0x20FF},
                                {0x302A, 0x302F}, {0x3099, 0x309A}, {0xFE00, 0xFE0F},
                                {0xFE20, 0xFE2F}, {0xFEFF, 0xFEFF}, {0xE0100, 0xE01EF}};
constexpr Range kHalfWidth[] = {{0x0020, 0x10FF}, {0xFF61, 0xFFDC}, {0xFFE8, 0xFFEE}};

template <std::size_t N>
bool IsIn(const Range (&ranges)[N], char32_t code) {
  return std::any_of(std::begin(ranges), std::end(ranges),
                     [code](const Range& r) { return code >= r.first && code <= r.last; });
}

// In parts of the font size.
double WidthOf(char32_t code) {
  // Combining characters are asked for first, because 0x0300 to 0x036F also lies within the first
  // half-width range.
  if (code < ' ' || IsIn(kCombining, code)) return 0;
  return IsIn(kHalfWidth, code) ? 0.5 : 1;
}

bool IsBlank(char32_t code) { return code == ' ' || code == '\t' || code == 0x3000; }

bool IsWide(char32_t code) { return WidthOf(code) == 1; }

// No line begins with the first ones, and none ends with the others.
constexpr std::u32string_view kClosing = U"，。、；：？！）》」』】”’…%";
constexpr std::u32string_view kOpening = U"（《「『【“‘";

bool Has(std::u32string_view codes, char32_t code) { return codes.find(code) != codes.npos; }

// Takes the first character off; a broken one counts as U+FFFD.
char32_t TakeCharacter(std::string_view& text) {
  const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
  // The leading ones of the first byte give the length, none meaning a single byte. E4 B8 AD has
  // three: E4 leaves 4, and six bits from each of the others make it 0x4E2D. The text must not be
  // empty.
  const auto length = static_cast<std::size_t>(std::max(1, std::countl_one(byte(0))));
  char32_t code = length == 1 ? byte(0) : byte(0) & (0x7Fu >> length);
  bool isWhole = byte(0) < 0x80 || (length > 1 && length <= 4 && length <= text.size());
  for (std::size_t i = 1; isWhole && i < length; ++i) {
    isWhole = (byte(i) & 0xC0) == 0x80;
    code = code << 6 | (byte(i) & 0x3F);
  }
  // Only one byte of a broken character goes, so that what follows is tried afresh: E4 41 gives
  // U+FFFD and then A.
  text.remove_prefix(isWhole ? length : 1);
  return isWhole ? code : 0xFFFD;
}

// A code is '#', the letter and exactly this many digits, so "#s245" sets the size 24 and leaves a
// 5 as text.
struct Code {
  char letter;
  std::size_t digits;
  int base;
};

constexpr Code kCodes[] = {{'r', 0, 10}, {'n', 0, 10}, {'b', 0, 10}, {'c', 6, 16}, {'s', 2, 10},
                           {'l', 1, 10}, {'t', 1, 10}, {'w', 3, 10}, {'e', 3, 10}};

// Rounded down: size 20 gives 24, size 16 gives 19.
double LineHeight(double fontSize) { return std::floor(fontSize * 12 / 10); }

// Lays out one text and is then used up. m_Style stays as the label has it, while m_Look is the
// style in force, which the codes change.
class Flow {
 public:
  Flow(const TextStyle& style, const Fonts& fonts, TextLayout& layout)
      : m_Style(style), m_Look(style), m_Fonts(fonts), m_Layout(layout) {}

  void Run(std::string_view text) {
    while (!text.empty()) {
      // A '#' that starts no valid code falls through and is shown as a character.
      if (m_Style.markup && text[0] == '#' && TakeCode(text)) continue;
      const char32_t code = TakeCharacter(text);
      if (code == '\n') {
        EndLine(m_Layout.glyphs.size(), m_End);
      } else {
        AddCharacter(code);
      }
    }
    // Ends the last line, also an empty one after a line break; an empty text gets no line at all.
    if (m_Lines > 0 || m_End > 0) EndLine(m_Layout.glyphs.size(), m_End);
    Place();
  }

 private:
  // Where the line may end: the glyphs before `glyph` stay, `from` is the start of the others.
  struct Break {
    std::size_t glyph;
    double width;
    double from;
  };

  bool TakeCode(std::string_view& text) {
    const auto code = std::find_if(std::begin(kCodes), std::end(kCodes), [&](const Code& c) {
      return text.size() >= 2 + c.digits && text[1] == c.letter;
    });
    if (code == std::end(kCodes)) return false;
    unsigned number = 0;
    const char* const first = text.data() + 2;
    // All the digits must be read, else the code stays in the text.
    if (code->digits > 0 && std::from_chars(first, first + code->digits, number, code->base).ptr !=
                                first + code->digits) {
      return false;
    }
    // The code is taken off only once it has been applied, so a refused one is still whole.
    if (!Apply(code->letter, number)) return false;
    text.remove_prefix(2 + code->digits);
    return true;
  }

  bool Apply(char letter, unsigned number) {
    switch (letter) {
      case 'r': EndLine(m_Layout.glyphs.size(), m_End); break;
      // The alignment is kept apart in m_Align and stays as it is.
      case 'n': m_Look = m_Style; break;
      case 'b': m_Look.bold = true; break;
      case 'c': m_Look.color = number; break;
      case 's': m_Look.fontSize = number; break;
      case 't': m_Look.drawType = static_cast<int>(number); break;
      // Moves the end but not the ink, so like a blank the gap is left out when the line breaks
      // after it.
      case 'w': m_Pen = m_End = m_Pen + number; break;
      case 'l':
        // EndLine reads the alignment, so it holds for the whole line the code stands in, also for
        // what came before it.
        if (number < 4 || number > 6) return false;
        m_Align = static_cast<TextAlign>(number);
        break;
      default: return AddIcon(static_cast<int>(number));
    }
    return true;
  }

  void AddCharacter(char32_t code) {
    const double width = WidthOf(code) * m_Look.fontSize;
    // A blank makes no glyph and leaves m_InkEnd alone, so a line that wraps here ends without it.
    // A tab has no width of its own but still allows a break.
    if (IsBlank(code)) {
      m_End = m_Pen + width;
      m_Pen = m_End + m_Style.wordSpace;
      m_AfterBlank = true;
      return;
    }
    if (code < ' ') return;
    // A character without width skips StartCell and EndCell: it gets a glyph at the pen, moves
    // nothing and cannot cause a wrap.
    if (width > 0) StartCell(width, IsWide(code), m_AfterOpening || Has(kClosing, code));
    Glyph& glyph = AddGlyph(width, LineHeight(m_Look.fontSize));
    glyph.code = code;
    if (width > 0) EndCell(width);
    m_AfterOpening = Has(kOpening, code);
  }

  bool AddIcon(int id) {
    const Fonts::Icon* icon = m_Fonts.FindIcon(id);
    if (!icon) return false;
    // An icon counts as wide, so the line may end on either side of it.
    StartCell(icon->width, true);
    AddGlyph(icon->width, icon->height).icon = id;
    EndCell(icon->width);
    return true;
  }

  // The cell's x counts from the start of the line and its y stays 0 until EndLine. The caller
  // fills in the character or the icon.
  Glyph& AddGlyph(double width, double height) {
    return m_Layout.glyphs.emplace_back(Glyph{0,
                                              -1,
                                              {m_Pen, 0, width, height},
                                              m_Look.fontSize,
                                              m_Look.color,
                                              m_Look.drawType,
                                              m_Look.bold});
  }

  // Lines may end at blanks and beside wide characters, unless this one belongs to the last. What
  // is longer without one than a whole line goes on in the next, unless lines are short.
  void StartCell(double width, bool isWide, bool clings = false) {
    // Without ink there is nothing to leave on the line, so no break is noted at its start.
    if (m_InkEnd > 0 && !clings && (m_AfterBlank || isWide || m_AfterWide)) {
      m_Break = {m_Layout.glyphs.size(), m_InkEnd, m_Pen};
    }
    const bool isFull = m_Style.box.w > 0 && !m_Style.oneLine && m_Pen + width > m_Style.box.w;
    // No break has been found in this line. At size 20 a box of 200 cuts the word here; in one of
    // 180 it runs over the edge.
    if (isFull && m_Break.glyph == m_LineBegin && m_Style.box.w >= 10 * m_Look.fontSize) {
      m_Break = {m_Layout.glyphs.size(), m_InkEnd, m_Pen};
    }
    // A break at the line's first glyph would leave an empty line, so a cell too wide for the box
    // stays where it is.
    if (isFull && m_Break.glyph > m_LineBegin) Wrap();
    m_AfterBlank = false;
    m_AfterWide = isWide;
  }

  void Wrap() {
    // Copied, as is the pen, because EndLine resets both. With from = 60 and the pen at 100, the
    // glyphs carried over move 60 to the left and the pen goes on at 40.
    const Break at = m_Break;
    const double pen = m_Pen - at.from;
    EndLine(at.glyph, at.width);
    for (std::size_t i = at.glyph; i < m_Layout.glyphs.size(); ++i) {
      m_Layout.glyphs[i].cell.x -= at.from;
    }
    m_Pen = pen;
  }

  void EndCell(double width) {
    // The word space is left out of the end, so it adds nothing to a line's width after the last
    // cell.
    m_InkEnd = m_End = m_Pen + width;
    m_Pen = m_End + m_Style.wordSpace;
  }

  void EndLine(std::size_t glyphEnd, double width) {
    // A line without glyphs is as high as the font now in force; otherwise its glyphs decide.
    double letters = glyphEnd > m_LineBegin ? 0 : LineHeight(m_Look.fontSize), icons = 0;
    for (std::size_t i = m_LineBegin; i < glyphEnd; ++i) {
      const Glyph& glyph = m_Layout.glyphs[i];
      double& highest = glyph.icon < 0 ? letters : icons;
      highest = std::max(highest, glyph.cell.h);
    }
    const double height = std::max(letters, icons);
    if (m_Lines++ > 0) m_Layout.size.h += m_Style.lineSpace;
    if (m_Lines == 1) m_FirstHeight = height;
    m_Layout.size.h += height;
    m_Layout.size.w = std::max(m_Layout.size.w, width);

    const double free = m_Style.box.w - width;
    // A cut line has negative free space: 130 in a box of 100 moves 30 to the left, so that its
    // end is what remains in view.
    const double left = IsCut(width)                   ? free
                        : m_Align == TextAlign::Left   ? 0
                        : m_Align == TextAlign::Center ? free / 2
                                                       : free;
    for (std::size_t i = m_LineBegin; i < glyphEnd; ++i) {
      Glyph& glyph = m_Layout.glyphs[i];
      // Letters stand on a common lower edge, and their block is centred against higher icons: 24
      // in a line of 40 leaves 8 below. Each icon is centred by itself. The height already
      // includes this line, so it marks the lower edge.
      const double below = (height - (glyph.icon < 0 ? letters : glyph.cell.h)) / 2;
      glyph.cell.x += left;
      glyph.cell.y = m_Layout.size.h - below - glyph.cell.h;
    }
    m_LineBegin = glyphEnd;
    // A break equal to m_LineBegin means that there is none yet.
    m_Break = {glyphEnd, 0, 0};
    m_Pen = m_End = m_InkEnd = 0;
    m_AfterBlank = m_AfterWide = false;
  }

  bool IsCut(double width) const {
    return m_Style.oneLine && m_Style.box.w > 0 && width > m_Style.box.w;
  }

  // From the first line's start to the label's anchor point.
  void Place() {
    const double height = std::max(m_Style.box.h, m_FirstHeight);
    const double x = -m_Style.anchor.x * m_Style.box.w;
    // Text lower than the box is centred in it, and higher text starts at the top and runs out
    // below. A box of 100 with 24 of text and the anchor at 0.5 gives -50 + 38 = -12.
    const double y = -m_Style.anchor.y * height + std::max(0.0, (height - m_Layout.size.h) / 2);
    for (Glyph& glyph : m_Layout.glyphs) {
      glyph.cell.x += x;
      glyph.cell.y += y;
    }
    if (!IsCut(m_Layout.size.w)) return;
    // Removes the glyphs that EndLine pushed past the left edge, also those that only begin beyond
    // it.
    std::erase_if(m_Layout.glyphs, [x](const Glyph& glyph) { return glyph.cell.x < x; });
    m_Layout.size.w = m_Style.box.w;
  }

  const TextStyle& m_Style;
  TextStyle m_Look;
  const Fonts& m_Fonts;
  TextLayout& m_Layout;
  TextAlign m_Align = m_Style.align;
  double m_Pen = 0;     // where the next cell begins
  double m_End = 0;     // of the last cell, blanks included
  double m_InkEnd = 0;  // blanks left out
  bool m_AfterBlank = false;
  bool m_AfterWide = false;
  bool m_AfterOpening = false;
  std::size_t m_LineBegin = 0;
  Break m_Break{0, 0, 0};
  int m_Lines = 0;
  double m_FirstHeight = 0;
};

}  // namespace

void LayOutText(std::string_view text, const TextStyle& style, const Fonts& fonts,
                TextLayout& layout) {
  // AddGlyph appends and EndLine adds to the size, so a layout that is used again must start
  // empty.
  layout.glyphs.clear();
  layout.size = {};
  Flow(style, fonts, layout).Run(text);
}
