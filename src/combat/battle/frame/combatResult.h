#pragma once

#include "combat/battle/frame/frames.h"

// For developers: a bare result over a fight, which may begin anew.
class clsCombatResult : public clsStageFrame {
  GAME_CLASS(clsCombatResult, clsStageFrame)

 public:
  void OnCreate(bool isWon);
};
