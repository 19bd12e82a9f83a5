#pragma once

#include "screen/widget/compBaseUI.h"

// The newest lines of the chat, on the screen of a city. A tap opens the chat.
class clsChatMsgView : public clsCompBaseUI {
  GAME_CLASS(clsChatMsgView, clsCompBaseUI)

 public:
  void OnCreate();
  void UpdateBtnStatus();  // the hero's team has changed

 private:
  void ShowNewest();
};
