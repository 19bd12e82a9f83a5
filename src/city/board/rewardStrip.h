#pragma once

#include "feature/home/exploration.h"

class clsCompBaseUI;

// The rewards that a board has given so far, five in view; the arrows turn them one by one.
class RewardStrip {
 public:
  explicit RewardStrip(clsCompBaseUI& hud);

  void Show(const std::vector<clsExploreData::Won>& rewards);
  void ShowNewest();

 private:
  void TurnTo(int position);
  int Last() const { return std::max(m_Count - EXPLORE_ITEM_SHOW_COUNT + 1, 1); }

  clsCompBaseUI& m_Hud;
  int m_Position = 1;  // of the first in view
  int m_Count = 0;
};
