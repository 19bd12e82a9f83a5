#pragma once

#include "app/desktop/glyphs.h"
#include "app/desktop/looks.h"
#include "app/desktop/pictures.h"
#include "host/gui/drawList.h"

class Flash;

namespace desktop {

// The animated pictures of the UI. Their frames are not there: one whose picture is glows, and the
// others are drawn by their look.
class Flashes {
 public:
  Flashes(Canvas& canvas, Glyphs& glyphs, Pictures& pictures)
      : m_Canvas(canvas), m_Glyphs(glyphs), m_Pictures(pictures) {}

  void Draw(Host& host, const Flash& flash, const FlashLook& look, const DrawList::Item& item);

 private:
  void Paste(const Picture& picture, double scale, double alpha, const DrawList::Item& item);
  void Door(Host& host, bool opens, double passed, const DrawList::Item& item);
  void Count(Host& host, int seconds, const DrawList::Item& item);

  Canvas& m_Canvas;
  Glyphs& m_Glyphs;
  Pictures& m_Pictures;
  TextLayout m_Number;
};

}  // namespace desktop
