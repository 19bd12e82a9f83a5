/*
 * Draws a value as a row of sprites and, in the second class, rolls a number from one value to
 * another. SetValue throws the old row away, adds a sprite for each character or listed image, and
 * Layout then places them by width. ChangeNum sets up a run and a timer, whose Update calls
 * SetValue until the target is shown.
 */
#include "screen/widget/comp2DImageText.h"

#include <cmath>

#include "base/const.h"
#include "core/math.h"
#include "screen/widget/resMgr.h"

void clsComp2DImageText::OnCreate(Name StyleName, int Align, double ExtraW) {
  clsComp2D::OnCreate();
  m_StyleName = StyleName;
  m_Align = Align;
  m_ExtraW = ExtraW;
}

void clsComp2DImageText::ClearItems() {
  for (const Ref<Sprite>& item : m_Items) item->RemoveFromParent();
  m_Items.clear();
}

void clsComp2DImageText::AddItem(Name image) {
  const Hold<Sprite> item = resMgr().CreateSprite(image);
  AddChild(item);
  // The list does not own the sprite; AddChild has to come before the local hold ends.
  m_Items.push_back(item);
}

void clsComp2DImageText::SetValue(const Value& ImageValue) {
  ClearItems();
  if (ImageValue.IsTable()) {
    // Listed images are full names, so the style is not put before them.
    for (const auto& [place, image] : ImageValue) AddItem(image.AsName());
  } else {
    for (const char character : ImageValue.ToText()) AddItem(m_StyleName.Str() + '/' + character);
  }
  Layout();
}

void clsComp2DImageText::Layout() {
  double total = 0;
  for (const Ref<Sprite>& item : m_Items) total += item->GetSize().w;
  double x = m_Align == 5 ? -total / 2 : m_Align == 6 ? -total : 0;
  for (const Ref<Sprite>& item : m_Items) {
    const double width = item->GetSize().w + m_ExtraW;
    // Sprites are placed by their centre: two of width 20 with 4 extra, aligned left, stand at 12
    // and 36.
    item->SetPosition(x + width / 2, 0);
    x += width;
  }
}

void clsComp2DImageText::SetGray(bool Value) {
  if (Value == m_IsGray) return;
  m_IsGray = Value;
  for (const Ref<Sprite>& item : m_Items) {
    item->SetDrawFlag(Value ? DrawFlag::Grey : DrawFlag::Normal);
  }
}

void clsComp2DChangeNumber::OnCreate(Name StyleName, int Align, double ExtraW,
                                     Closure<void()> Callback) {
  clsComp2DImageText::OnCreate(StyleName, Align, ExtraW);
  m_Callback = std::move(Callback);
}

void clsComp2DChangeNumber::SetValue(double Value) {
  clsComp2DImageText::SetValue(Value);
  m_LastValue = Value;
}

void clsComp2DChangeNumber::ChangeNum(std::optional<double> InitialValue, double ToValue,
                                      double Duration) {
  m_InitialValue = InitialValue.value_or(m_LastValue);
  m_ToValue = ToValue;
  m_Frame = 0;
  // A duration of 0 gives no frames: the Update below then shows the target and calls back at
  // once.
  m_Frames = static_cast<int>(std::ceil(Duration * Const::FPS));
  RemoveTimer("UpdateNum"_n);
  CreateTimer("UpdateNum"_n, Const::FPS_TIME, true, [this] { Update(); });
  Update();
}

void clsComp2DChangeNumber::Update() {
  if (++m_Frame > m_Frames) {
    SetValue(m_ToValue);
    // Removed before the callback, which may start a new run under the same key.
    RemoveTimer("UpdateNum"_n);
    if (m_Callback) m_Callback();
    return;
  }
  const double change = (m_ToValue - m_InitialValue) * m_Frame / m_Frames;
  // The change is rounded, not the sum: from 50 to 150 in 30 frames, the first shows 50 + 3 = 53.
  const double value = m_InitialValue + math::Round(change);
  // Spares rebuilding all sprites when the number is the same.
  if (value != m_LastValue) SetValue(value);
}
