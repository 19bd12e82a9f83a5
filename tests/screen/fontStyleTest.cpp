/*
 * Checks that a named font style sets colour and outline on a whole label, and that tags in a text
 * turn into the label's own markup.
 */
#include "screen/widget/fontStyle.h"

#include "screen/screenFixture.h"

namespace {

class FontStyleTest : public ScreenTest {
 protected:
  FontStyleTest() {
    Write("font_style_cfg", "t9 = { Color = 0x0000FF }, m1 = { Color = 0xFFFFFF, Edge = 0x10 }");
  }
  Hold<Label> label = resMgr().CreateLabel();
};

TEST_F(FontStyleTest, AStyleIsColourAndOutline) {
  label->SetText("a");
  SetFontStyle(label, "m1");
  // An Edge gives the style an outline, draw type 1. Style t9 has none and must also remove the
  // one m1 left.
  EXPECT_EQ(label->GetSecondColor(), 0x10);
  EXPECT_EQ(label->Layout().glyphs[0].drawType, 1);
  SetFontStyle(label, "t9");
  EXPECT_EQ(label->GetColor(), 0x0000FF);
  EXPECT_EQ(label->Layout().glyphs[0].drawType, 0);
  // An unknown style changes nothing.
  SetFontStyle(label, "没有");
  EXPECT_EQ(label->GetColor(), 0x0000FF);
}

TEST_F(FontStyleTest, TagsBeginAStyleWithinAText) {
  // [t9] becomes its colour and #t0, [m1] ends in #t1 for its edge. Unknown or unclosed tags stay
  // as they are.
  const std::pair<const char*, const char*> cases[] = {
      {"拥有： [t9]3#n/20", "拥有： #c0000ff#t03#n/20"},
      {"[m1]42%", "#cffffff#t142%"},
      {"[x] ] [t [t9]a] [", "[x] ] [t #c0000ff#t0a] ["},
      {"", ""},
  };
  for (const auto& [text, markup] : cases) {
    MatchFontStyle(label, text);
    EXPECT_EQ(label->GetText(), markup);
  }
}

}  // namespace
