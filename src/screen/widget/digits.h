#pragma once

#include "screen/widget/mainNumberComp.h"

// A number of a screen: made when it is first shown, and drawn anew when it changes.
void ShowDigits(std::unique_ptr<clsMainNumberComp>& digits, Node& holder, Name set, double value,
                clsMainNumberComp::Alignment align = clsMainNumberComp::Left);
