#pragma once

#include <string>

#include "core/closure.h"
#include "feature/growth/growthStep.h"

class clsCompBaseUI;

std::string PriceText(const GrowthStep& step);  // of a draw, which may be free
std::string DiscountText(double percent);       // of the usual price, for a time

// Below the list of "lottery/goods": one draw, and several at once. What costs something is asked
// for first.
struct DrawButtons {
  std::string verb;  // what it is called
  int times = 0;     // at once
  GrowthStep one = {}, more = {};
  std::string free = {};  // when one is
  Closure<void(int times)> draw = {};
};
void ShowDrawButtons(const clsCompBaseUI& view, const DrawButtons& buttons);
