#pragma once

#include "combat/battle/frame/frames.h"
#include "combat/battle/hud/hudWidgets.h"

// The hero has fallen: revive it for gold, or give up.
class clsRebornFrame : public clsStageFrame {
  GAME_CLASS(clsRebornFrame, clsStageFrame)

 public:
  // The callback runs when the player gives up or the countdown ends. Without one there is no
  // countdown, and giving up leaves the stage.
  void OnCreate(FrameCallback CallBack);
  void ShowFrame() override;
  void InitRebornInfo() override;

 private:
  void OnArrived();
  void ShowFight();
  void OnUpdate();
  void ShowHint();
  void EnterReborn();
  void ShowMakeSureFrame();

  FrameCallback m_CallBack;
  NumberLabel m_TimeLab;
  int m_FramesLeft = 0;
  double m_CostNum = 0;
  bool m_IsEnd = false;     // of the entrance
  bool m_IsAsking = false;  // a revival is on its way
};

// Asks once more before a fight is given up, and tells if that leads out of the team.
class clsExitConfirmFrame : public clsStageFrame {
  GAME_CLASS(clsExitConfirmFrame, clsStageFrame)

 public:
  void OnCreate(FrameCallback onClose, FrameCallback onConfirm, bool leavesTeam = true);
};
