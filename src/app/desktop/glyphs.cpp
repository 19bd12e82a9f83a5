#include "app/desktop/glyphs.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>

#include "app/desktop/turn.h"
#include "host/files.h"

namespace desktop {

namespace {

// Where Debian has free fonts with Chinese glyphs. The second face of the first one has letters of
// half the width of a Chinese character, just as texts are measured. Its first one has the quotes,
// dashes and dots that fill the place of a character.
constexpr struct {
  const char* file;
  long face;
} kSystemFonts[] = {{"/usr/share/fonts/truetype/wqy/wqy-microhei.ttc", 1},
                    {"/usr/share/fonts/truetype/wqy/wqy-zenhei.ttc", 1},
                    {"/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc", 0},
                    {"/usr/share/fonts/truetype/droid/DroidSansFallbackFull.ttf", 0}};

constexpr int kAnySize = 16;
constexpr int kMostPixels = 400;

struct SystemFont {
  std::string_view data;
  long face = 0;
};

// Mapped once for all: it takes memory only for the letters that somebody has looked up.
const SystemFont& GetSystemFont() {
  static const SystemFont kFound = [] {
    for (const auto& [file, face] : kSystemFonts) {
      const int handle = open(file, O_RDONLY | O_CLOEXEC);
      if (handle < 0) continue;
      const auto size = static_cast<std::size_t>(lseek(handle, 0, SEEK_END));
      const void* const data = mmap(nullptr, size, PROT_READ, MAP_PRIVATE, handle, 0);
      close(handle);
      if (data != MAP_FAILED) return SystemFont{{static_cast<const char*>(data), size}, face};
    }
    return SystemFont();
  }();
  return kFound;
}

// Many at a time, as long as the compiler knows that the two lie apart.
void TakeLarger(const Uint8* __restrict from, int count, Uint8* __restrict to) {
  for (int i = 0; i < count; ++i) to[i] = std::max(to[i], from[i]);
}

// The glyph all around its place. The font library takes several times as long for an outline, and
// so would SDL, which blends all colours.
Sdl<SDL_Surface> Thicken(SDL_Surface& glyph, int width) {
  const int w = glyph.w + 2 * width, h = glyph.h + 2 * width;
  std::vector<Uint8> from(glyph.w * glyph.h), to(w * h);  // how much of each pixel is covered
  ForEachPixel(glyph, [&](int x, int y, Uint32 pixel) { from[y * glyph.w + x] = pixel >> 24; });
  const int steps = 4 + 4 * width;
  for (int i = 0; i < steps; ++i) {
    const double angle = kTurn * i / steps;
    const auto left = width + std::lround(width * std::sin(angle)),
               top = width + std::lround(width * std::cos(angle));
    for (int y = 0; y < glyph.h; ++y)
      TakeLarger(&from[y * glyph.w], glyph.w, &to[(top + y) * w + left]);
  }
  Sdl<SDL_Surface> picture(SDL_CreateRGBSurfaceWithFormat(0, w, h, 32, SDL_PIXELFORMAT_ARGB8888));
  ForEachPixel(*picture, [&](int x, int y, Uint32& pixel) {
    pixel = Uint32(to[y * w + x]) << 24 | 0xFFFFFF;
  });
  return picture;
}

}  // namespace

Glyphs::Glyphs(Canvas& canvas) : m_Canvas(canvas) {
  Assert(TTF_Init() == 0, "the font library does not start");
  const auto& [data, face] = GetSystemFont();
  m_System = Open(data, face);
  m_Punctuation = Open(data);
  Assert(m_System && m_Punctuation,
         "no Chinese font found: install the package fonts-wqy-microhei");
}

Glyphs::~Glyphs() {
  m_Punctuation.reset();
  m_System.reset();
  for (Font& font : m_Fonts) font.ttf.reset();
  TTF_Quit();
}

Glyphs::Face Glyphs::Open(std::string_view data, long face) {
  Face ttf(TTF_OpenFontIndexRW(SDL_RWFromConstMem(data.data(), static_cast<int>(data.size())), 1,
                               kAnySize, face));
  // Hints hardly show, and take most of the time that a new glyph does.
  if (ttf) TTF_SetFontHinting(ttf.get(), TTF_HINTING_NONE);
  return ttf;
}

void Glyphs::UseFonts(const Fonts& fonts, const Files& files) {
  for (std::size_t slot = 0; slot < kSlots; ++slot) {
    Font& font = m_Fonts[slot];
    const std::string& file = fonts.GetFont(static_cast<int>(slot));
    if (file == font.file) continue;
    m_Canvas.atlas.Clear();
    font.file = file;
    font.ttf.reset();
    font.data = files.Read(font.file).value_or("");
    font.ttf = Open(font.data);
  }
}

void Glyphs::Draw(std::span<const Glyph> glyphs, const Look& look, const Affine& toDevice) {
  const double scale = ScaleOf(toDevice);
  // All outlines first: none may cover a neighbour.
  for (const Glyph& glyph : glyphs) {
    if (glyph.drawType != 1 && glyph.drawType != 2) continue;
    const int width = std::max(1, static_cast<int>(glyph.drawType * glyph.fontSize * scale / 20));
    DrawGlyph(glyph, look.font, width, Paint(look.outline, look.alpha), toDevice, scale);
  }
  for (const Glyph& glyph : glyphs) {
    DrawGlyph(glyph, look.font, 0, Paint(glyph.color, look.alpha), toDevice, scale);
  }
}

void Glyphs::DrawGlyph(const Glyph& glyph, int font, int outline, SDL_Color color,
                       const Affine& toDevice, double scale) {
  const int pixels = static_cast<int>(glyph.fontSize * scale + 0.5);
  if (glyph.icon >= 0 || pixels <= 0 || pixels > kMostPixels) return;
  const std::size_t slot = font >= 0 && font < static_cast<int>(kSlots) ? font : 0;
  const Atlas::Cell& cell = CellOf(glyph, slot, pixels, outline);
  if (cell.w == 0) return;

  // In the middle of its measured cell. Letters much wider than that are drawn narrower.
  const double room = (glyph.cell.w > 0 ? glyph.cell.w : glyph.fontSize) * scale + 2 * outline;
  const double w = cell.w > room * 1.2 + 2 ? room : cell.w;
  const Vec2 middle{glyph.cell.x + glyph.cell.w / 2, glyph.cell.y + glyph.cell.h / 2};
  if (IsUpright(toDevice) && toDevice.a == toDevice.d) {  // sharp on whole pixels
    const Vec2 at = toDevice(middle);
    const Rect box{std::round(at.x - w / 2), std::round(at.y - cell.h / 2), w, cell.h};
    m_Canvas.Paste(cell, Affine(), box, color);
  } else {
    const double width = w / scale, height = cell.h / scale;
    m_Canvas.Paste(cell, toDevice, {middle.x - width / 2, middle.y - height / 2, width, height},
                   color);
  }
}

const Atlas::Cell& Glyphs::CellOf(const Glyph& glyph, std::size_t slot, int pixels, int outline) {
  const std::uint64_t key = std::uint64_t(glyph.code) << 32 | std::uint64_t(pixels) << 16 |
                            std::uint64_t(slot) << 12 | std::uint64_t(glyph.bold) << 8;
  const auto keyOf = [key](int line) {
    return Atlas::Key(Atlas::Kind::Glyph, key | std::uint64_t(line));
  };
  return m_Canvas.atlas.Get(keyOf(outline), [&] {
    Sdl<SDL_Surface> letter = Render(glyph.code, slot, pixels, glyph.bold);
    if (!letter || outline == 0) return letter;
    Sdl<SDL_Surface> around = Thicken(*letter, outline);
    // It follows at once, and would take as long again.
    m_Canvas.atlas.Get(keyOf(0), [&] { return std::move(letter); });
    return around;
  });
}

Sdl<SDL_Surface> Glyphs::Render(char32_t code, std::size_t slot, int pixels, bool bold) {
  TTF_Font* const own = m_Fonts[slot].ttf.get();
  const bool isPunctuation = code >= 0x2010 && code < 0x2040;
  TTF_Font* const system = isPunctuation ? m_Punctuation.get() : m_System.get();
  TTF_Font* const font = own && TTF_GlyphIsProvided32(own, code) ? own : system;
  TTF_SetFontSize(font, pixels);
  TTF_SetFontStyle(font, bold ? TTF_STYLE_BOLD : TTF_STYLE_NORMAL);
  return Sdl<SDL_Surface>(TTF_RenderGlyph32_Blended(font, code, {255, 255, 255, 255}));
}

}  // namespace desktop
