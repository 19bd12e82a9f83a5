#pragma once

#include "core/closure.h"
#include "screen/widget/compBaseUI.h"

// A second menu, in place of the button that opens it. What can't be opened yet is left out.
class clsMenuBtn : public clsCompBaseUI {
  GAME_CLASS(clsMenuBtn, clsCompBaseUI)

 public:
  void OnCreate(Closure<void()> CallBack);
};
