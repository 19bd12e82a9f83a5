#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>

#include <SDL_ttf.h>

#include "app/desktop/canvas.h"
#include "host/gui/fonts.h"
#include "host/gui/textLayout.h"

class Files;

namespace desktop {

// Draws laid-out texts. A font slot whose file is missing has the Chinese font of the system.
class Glyphs {
 public:
  explicit Glyphs(Canvas& canvas);
  ~Glyphs();

  void UseFonts(const Fonts& fonts, const Files& files);  // once a picture: slots may change

  struct Look {
    int font = 0;
    std::uint32_t outline = 0;  // its colour
    double alpha = 1;
  };
  // Icons are left out.
  void Draw(std::span<const Glyph> glyphs, const Look& look, const Affine& toDevice);

 private:
  static constexpr std::size_t kSlots = 3;

  struct CloseFont {
    void operator()(TTF_Font* font) const { TTF_CloseFont(font); }
  };
  using Face = std::unique_ptr<TTF_Font, CloseFont>;
  struct Font {
    std::string file;
    std::string data;  // TTF reads from it as long as the font is open
    Face ttf;          // none if there is no such font
  };
  static Face Open(std::string_view data, long face = 0);

  void DrawGlyph(const Glyph& glyph, int slot, int outline, SDL_Color color, const Affine& toDevice,
                 double scale);
  const Atlas::Cell& CellOf(const Glyph& glyph, std::size_t slot, int pixels, int outline);
  Sdl<SDL_Surface> Render(char32_t code, std::size_t slot, int pixels, bool bold);

  Canvas& m_Canvas;
  Face m_System, m_Punctuation;
  std::array<Font, kSlots> m_Fonts;
};

}  // namespace desktop
