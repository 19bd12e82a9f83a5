#pragma once

#include <string>

#include "screen/view/comp2DPromptMgr.h"
#include "screen/widget/compBaseUI.h"

// The modal alert of the prompt manager. It keeps every touch from what lies below.
class clsAlertMsg : public clsCompBaseUI {
  GAME_CLASS(clsAlertMsg, clsCompBaseUI)

 public:
  void OnCreate();
  void ShowMsg(const std::string& Msg, AlertOptions options);

 private:
  void SetButton(Name name, bool isShown, double x, const std::string& text, Closure<void()> act);
};
