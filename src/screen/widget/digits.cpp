/*
 * Creates number displays inside a holder when first needed and afterwards redraws them just when
 * their value changes.
 */
#include "screen/widget/digits.h"

#include "core/text.h"
#include "screen/widget/resMgr.h"

void ShowDigits(std::unique_ptr<clsMainNumberComp>& digits, Node& holder, Name set, double value,
                clsMainNumberComp::Alignment align) {
  if (!digits) {
    digits = std::make_unique<clsMainNumberComp>();
    digits->OnCreate();
    digits->SetNumType(set);
    digits->SetGapSize(-8);
    digits->SetAlign(align);
    digits->JoinIn(&holder);
  }
  // The width is asked too, so that a new display which already counts as having this value is
  // still drawn.
  if (digits->GetNum() == value && digits->GetWidth()) return;
  digits->SetNum(value);
  digits->UpdateNum(true);
}

void ClockDigits::Show(Node& holder, int before, int after) {
  constexpr double kApart = 15;
  // Tested before the first number is made below, so later calls add no further colon.
  if (!m_Numbers[0].digits) holder.AddChild(resMgr().CreateSprite("主界面_时间数字:"));
  const auto show = [&holder](Number& number, double x, int value) {
    auto& [digits, shown] = number;
    if (!digits) {
      digits = std::make_unique<clsComp2DImageText>();
      digits->OnCreate("主界面_时间"_n, clsMainNumberComp::Centre);
      digits->SetPosition(x, 0);
      digits->JoinIn(&holder);
    }
    // Stores the new value while comparing the old; 7 is shown as "07".
    if (std::exchange(shown, value) != value) digits->SetValue(text::Format("%02d", {value}));
  };
  show(m_Numbers[0], -kApart, before);
  show(m_Numbers[1], kApart, after);
}

void ClockDigits::End() {
  for (auto& [digits, shown] : m_Numbers) {
    Destroy(digits);
    // Forgets the value, so that the next Show writes the text into the new display.
    shown = -1;
  }
}
