#pragma once

#include "combat/battle/frame/frames.h"

// A stage is lost. A tap leaves it; so do the buttons, which then open a view to get stronger in.
class clsPassFail : public clsStageFrame {
  GAME_CLASS(clsPassFail, clsStageFrame)

 public:
  void OnCreate();
  void ShowFrame() override;

 private:
  void OfferShortcuts();
  void LeaveStage(bool* shortcut = nullptr);

  bool m_PlayEnd = false;
};
