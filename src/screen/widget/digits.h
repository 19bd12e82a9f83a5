#pragma once

#include <memory>

#include "screen/widget/comp2DImageText.h"
#include "screen/widget/mainNumberComp.h"

// A number of a screen: made when it is first shown, and drawn anew when it changes.
void ShowDigits(std::unique_ptr<clsMainNumberComp>& digits, Node& holder, Name set, double value,
                clsMainNumberComp::Alignment align = clsMainNumberComp::Left);

// Two numbers of two digits, on either side of a colon. Each is drawn anew when it changes.
class ClockDigits {
 public:
  void Show(Node& holder, int before, int after);
  void End();

 private:
  struct Number {
    std::unique_ptr<clsComp2DImageText> digits;
    int shown = -1;
  };
  Number m_Numbers[2];
};
