#include "screen/widget/mainNumberComp.h"

#include <algorithm>
#include <cmath>

#include "base/setting.h"
#include "screen/widget/resMgr.h"

namespace {

std::string DigitsOf(double number) { return Value(std::trunc(number)).ToText(); }

// None if the set lacks it.
Hold<Sprite> GlyphOf(Name image) {
  if (!ALLSETTING("RES_CFG"_n)["ImageResConfig"_n][image]) return {};
  return resMgr().CreateSprite(image);
}

Name InSet(Name set, std::string_view glyph) { return Name(set.Str() + "/" + std::string(glyph)); }

}  // namespace

void clsMainNumberComp::OnCreate() {
  clsComp2D::OnCreate();
  SetNumType("战斗力"_n);
}

void clsMainNumberComp::Begin() {
  RemoveAllChild();
  const Hold<Node> row = resMgr().CreatePanel();
  AddChild(row);
  m_Row = row;
  m_X = 0;
}

void clsMainNumberComp::AddGlyph(Name image, double gap, double y) {
  const Hold<Sprite> glyph = GlyphOf(image);
  if (!glyph) return;
  const double width = glyph->GetSize().w;
  glyph->SetPosition(m_X + width / 2 + gap, y);
  m_Row->AddChild(glyph);
  m_X += width + gap;
}

void clsMainNumberComp::AddDigits(std::string_view digits, double gap, double y) {
  for (const char& digit : digits) AddGlyph(InSet(GetNumType(), {&digit, 1}), gap, y);
  SetWidth(m_X);
}

void clsMainNumberComp::AlignAs(int align) {
  m_Row->SetPosition(align == Centre ? -m_X / 2 : align == Right ? -m_X : 0, 0);
}

void clsMainNumberComp::UpdateNum(bool NoSkip, Name ImageStr) {
  Begin();
  if (!NoSkip) {
    const Hold<Sprite> symbol = GlyphOf(ImageStr.Empty() ? InSet(GetNumType(), "W") : ImageStr);
    if (symbol) {
      m_Row->AddChild(symbol);
      m_X = symbol->GetSize().w / 2;
    }
  }
  AddDigits(DigitsOf(GetNum()), GetGapSize(), GetHeight());
  AlignAs(GetAlign());
}

void clsMainNumberComp::UpdateNumByReverse(bool NoSkip, Name ImageStr) {
  Begin();
  AddDigits(DigitsOf(GetNum()), GetGapSize(), GetHeight());
  if (!NoSkip) {
    AddGlyph(ImageStr.Empty() ? InSet(GetNumType(), "W") : ImageStr, GetGapSize(), GetHeight());
  }
  AlignAs(GetAlign());
}

void clsMainNumberComp::UpdateNum2() {
  Begin();
  AddDigits(DigitsOf(GetNum() / 10000), GetGapSize(), GetHeight());
  AddGlyph(InSet(GetNumType(), "Wan"), GetGapSize(), 0);
  AlignAs(GetAlign());
}

void clsMainNumberComp::UpdateMoneyNum() {
  constexpr std::size_t kMostDigits = 5, kInMark = 4;
  std::string digits = DigitsOf(GetNum());
  const bool isShort = digits.size() > kMostDigits;
  if (isShort) digits.resize(digits.size() - kInMark);
  Begin();
  AddDigits(digits, 0, 0);
  if (isShort) AddGlyph(InSet(GetNumType(), "万"), 0, 0);
  AlignAs(Centre);
}

void clsMainNumberComp::UpdateStrengthNum(double MaxNum) {
  Begin();
  const std::string before = DigitsOf(GetNum());
  AddDigits(before, 0, 0);
  const double stroke = m_X;
  AddGlyph(InSet(GetNumType(), "/"), 0, 0);
  const double middle = (stroke + m_X) / 2;
  AddDigits(DigitsOf(MaxNum), 0, 0);
  m_Row->SetPosition(-middle, 0);
}
