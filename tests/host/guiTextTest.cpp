#include "guiFixture.h"

using testing::ElementsAre;

namespace {

class GuiTextTest : public GuiTest {
 protected:
  GuiTextTest() {
    label->SetFontSize(20);
    root->AddChild(label);
  }

  // The text of each line, glyphs only.
  std::vector<std::u32string> Lines() {
    std::vector<std::u32string> lines;
    double y = -1e9;
    for (const Glyph& glyph : label->Layout().glyphs) {
      if (glyph.cell.y != y) lines.emplace_back();
      y = glyph.cell.y;
      lines.back() += glyph.code;
    }
    return lines;
  }

  Hold<Label> label = gui.CreateLabel();
};

TEST_F(GuiTextTest, SizesAskNoFont) {
  const struct {
    const char* text;
    double fontSize;
    Size size;
  } cases[] = {
      {"", 20, {0, 0}},
      {"中文", 20, {40, 24}},
      {"a b", 20, {30, 24}},
      {"e\u0301", 22, {11, 26}},
      {"中\n文#r", 20, {20, 72}},
      {"#c00FF00中#n文#s30a", 20, {55, 36}},
      {"1#w003.#w0032", 20, {36, 24}},
      {"#x 100% #cxyz #l9 #", 20, {190, 24}},  // no codes
      {"#e007", 20, {50, 24}},                 // no such icon
      {"a#e001", 20, {50, 30}},
      {"\xff", 20, {20, 24}},
  };
  gui.fonts.RegisterIcon(1, {.file = "icon.png", .width = 40, .height = 30});
  for (const auto& c : cases) {
    label->SetFontSize(c.fontSize);
    label->SetText(c.text);
    EXPECT_EQ(label->TextSize(), c.size)
        << c.text << " " << label->TextSize().w << " x " << label->TextSize().h;
  }
  label->SetFontSize(20);
  label->SetText("a#e001");
  EXPECT_EQ(label->Layout().glyphs[0].cell.y, label->Layout().glyphs[1].cell.y + 3);  // its middle
  label->SetText("中文a");
  label->SetWordSpace(2);
  EXPECT_EQ(label->TextSize().w, 54);
}

TEST_F(GuiTextTest, WrapsAtBlanksAndBesideWideCharacters) {
  const struct {
    double width;
    const char* text;
    std::vector<std::u32string> lines;
  } cases[] = {
      {60, "一二三四五", {U"一二三", U"四五"}},
      {60, "ab cdef gh", {U"ab", U"cdef", U"gh"}},
      {60, "获得12345个", {U"获得", U"12345", U"个"}},
      {60, "abcdefghij k", {U"abcdefghij", U"k"}},  // a word stays whole
      {200,
       "一 6666666666666666666666",
       {U"一", U"66666666666666666666", U"66"}},  // unless it is longer than a long line
      {60, "一二三四abcde", {U"一二三", U"四", U"abcde"}},
      {60, "一二三 四", {U"一二三", U"四"}},
      {60, "一二三。四", {U"一二", U"三。四"}},  // marks stay with their words
      {60, "一二（三）", {U"一二", U"（三）"}},
      {0, "一二三四五", {U"一二三四五"}},
  };
  for (const auto& c : cases) {
    label->SetSize(c.width, 0);
    label->SetText(c.text);
    EXPECT_EQ(Lines(), c.lines) << c.text;
  }
}

TEST_F(GuiTextTest, AnEditHasOneLineAndShowsItsEnd) {
  label = gui.CreateEdit(0, 20);
  label->SetSize(60, 24);
  label->SetText("一二");
  EXPECT_THAT(Lines(), ElementsAre(U"一二"));
  label->SetText("一二三四五");
  EXPECT_THAT(Lines(), ElementsAre(U"三四五"));
  EXPECT_EQ(label->TextSize(), (Size{60, 24}));
}

TEST_F(GuiTextTest, LinesAreAligned) {
  label->SetSize(100, 0);
  label->SetText("一#r#l5二#r#l6三#n#r四");
  std::vector<double> left;
  for (const Glyph& glyph : label->Layout().glyphs) left.push_back(glyph.cell.x);
  EXPECT_THAT(left, ElementsAre(-50, -10, 30, 30));  // the label's look does not end an alignment
}

// Callers place texts that may wrap by this.
TEST_F(GuiTextTest, TextThatFitsIsCentredAndHigherTextRunsOnBelow) {
  const struct {
    double height, anchor;
    const char* text;
    double top;
  } cases[] = {{100, 0.5, "一", -12},  {0, 0.5, "一", -12},      {0, 0.5, "一#r二#r三", -12},
               {100, 0, "一#r二", 26}, {30, 0.5, "一#r二", -15}, {0, 1, "一", -24},
               {0, 0.5, "#s40一", -24}};
  for (const auto& c : cases) {
    label->SetSize(100, c.height);
    label->SetAnchorPoint(0.5, c.anchor);
    label->SetText(c.text);
    EXPECT_EQ(label->Layout().glyphs[0].cell.y, c.top) << c.text << " in " << c.height;
  }
}

TEST_F(GuiTextTest, CodesChangeTheLookUntilItIsTakenBack) {
  label->SetColor(0x112233);
  label->SetText("#cFFee00#t2#b#s16一#n二");
  const auto& glyphs = label->Layout().glyphs;
  EXPECT_EQ(glyphs[0].color, 0xFFEE00u);
  EXPECT_EQ(glyphs[0].drawType, 2);
  EXPECT_TRUE(glyphs[0].bold);
  EXPECT_EQ(glyphs[0].fontSize, 16);
  EXPECT_EQ(glyphs[1].color, 0x112233u);
  EXPECT_EQ(glyphs[1].fontSize, 20);
  EXPECT_EQ(glyphs[0].cell.y + glyphs[0].cell.h, glyphs[1].cell.y + glyphs[1].cell.h);

  label->SetColor(0);  // laid out anew only now
  EXPECT_EQ(label->Layout().glyphs[1].color, 0u);
}

}  // namespace
