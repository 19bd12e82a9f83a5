#pragma once

#include <optional>

#include "combat/battle/frame/frames.h"
#include "combat/battle/stage/leave.h"
#include "combat/services.h"

// The end of a fight without stars: won or lost, and after two seconds a tap leaves. As it is, it
// serves the exploration board and the guild's duel.
class clsBalanceFrame : public clsStageFrame {
  GAME_CLASS(clsBalanceFrame, clsStageFrame)

 public:
  // None = the fight was broken off. The layout is made by `ended` of setting/shared/frames.
  void OnCreate(std::optional<bool> isWon, stage::LeaveFrom from = stage::LeaveFrom::Result,
                const std::string& layout = "balanceFrameUI");

 private:
  bool m_IsEnd = false;  // of the entrance
};

// With the hero's new rank, which the best may share.
class clsArenaBalanceFrame : public clsBalanceFrame {
  GAME_CLASS(clsArenaBalanceFrame, clsBalanceFrame)

 public:
  void OnCreate(bool isWon);

 private:
  using ArenaRanks = LadderService::ArenaRanks;

  void CheckShareBtn(const ArenaRanks& ranks, int Rank, bool isWon);
};

// With what a fight of the factions has brought.
class clsCampEvaluateFrame : public clsBalanceFrame {
  GAME_CLASS(clsCampEvaluateFrame, clsBalanceFrame)

 public:
  void OnCreate(bool IsPvP, bool isWon, const Table& ResultData);
};
