#pragma once

#include <optional>
#include <vector>

#include "app/desktop/flashes.h"
#include "app/desktop/glyphs.h"
#include "app/desktop/lens.h"
#include "app/desktop/opening.h"
#include "app/desktop/pictures.h"
#include "app/desktop/placeholder.h"
#include "app/desktop/scenePainter.h"
#include "app/desktop/sheet.h"
#include "app/desktop/stretched.h"
#include "host/gui/drawList.h"

class Edit;
class Label;
class Sprite;
class Texture;
struct Host;

namespace desktop {

// Draws what the host holds: one picture of the whole device.
class Painter {
 public:
  explicit Painter(SDL_Renderer* renderer, SDL_Surface* pixels = nullptr);  // see Canvas
  explicit Painter(const Sheet& sheet) : Painter(sheet.renderer.get(), sheet.pixels.get()) {}

  void Draw(Host& host);
  void ReadAhead(Host& host, const Closure<bool()>& isOver);  // see Pictures
  bool SaveAtlas(const std::string& file) const {
    return m_Canvas.atlas.Save(m_Canvas.renderer, file);
  }

 private:
  // An item of the list with what is needed to draw it.
  struct Shown {
    const DrawList::Item* item;
    Rect place;                        // on the device
    const Picture* picture = nullptr;  // of a sprite, unless it shows models
    double nameScale = 0;              // of a placeholder, 0 = none
  };

  const Opening* OpeningOf(int clip) const {
    return clip == DrawList::kNoClip ? nullptr : &m_Openings[clip];
  }
  // Until the next call. None of a film that has not begun.
  SDL_Texture* PictureOf(const std::array<Ref<Texture>, 3>& film);
  void DrawScreenFilm();
  void ChangeWorld();  // by the screen effects that are on
  void FindOpenings();
  void FindShown(const Size& device);
  void FindNames(const Size& device);
  void DrawNode(const Shown& shown);
  void DrawSprite(const Sprite& sprite, const Shown& shown);
  void DrawPortrait(const Sprite& sprite, const DrawList::Item& item);
  void DrawVideo(const Sprite& sprite, const DrawList::Item& item);
  void DrawTexture(const Sprite& sprite, const Picture& picture, const DrawList::Item& item);
  void PasteStill(SDL_Texture* picture, const SDL_FRect& part, const Affine& toDevice,
                  const Rect& box, SDL_Color color);
  void DrawLabel(const Label& label, const DrawList::Item& item);
  void DrawIcon(const Glyph& glyph, const DrawList::Item& item);
  void DrawCaret(const Edit& edit, const DrawList::Item& item);
  void DrawOverlay();                                   // frames a second and the developers' line
  SDL_FRect PartOfIcon(const Fonts::Icon& icon) const;  // the frame it shows now

  Canvas m_Canvas;
  Glyphs m_Glyphs;
  ScenePainter m_Scene;
  Lens m_Lens;
  Pictures m_Pictures;
  std::optional<Stretched> m_Stretched;  // without a graphics card
  Flashes m_Flashes;
  Sdl<SDL_Texture> m_Film;
  Host* m_Host = nullptr;  // while it draws
  int m_UiClears = 0;      // those seen so far
  DrawList m_List;
  std::vector<Opening> m_Openings;  // one for each clip of the list
  Opening m_Frame;                  // of the portrait in hand
  std::vector<Shown> m_Shown;
  TextLayout m_Overlay;
};

}  // namespace desktop
