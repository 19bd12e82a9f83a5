#pragma once

#include <bitset>
#include <optional>

#include "combat/battle/hud/hudWidgets.h"
#include "screen/widget/circleProgress.h"

class BattleHud;

// The buttons "Btn1" to "Btn10", as far as the layout has them. The sixth is that of the move tips.
class NumberedButtons {
 public:
  explicit NumberedButtons(BattleHud& hud) : m_Hud(hud) {}

  void DisableAllBtn();
  void RestoreAllBtn();  // enables those that were enabled then

  void InitZhaoShiBtn();
  // Seconds to wait: 0 enables it, below 0 is for good. It does not count by itself.
  void UpdateZhaoShiBtn(std::optional<int> CountDown, const std::string& BtnResFile = {});
  void WaitForMove(int seconds);  // then it can be repeated again
  void CleanZhaoShiBtn();

 private:
  static constexpr std::size_t kButtons = 10;

  BattleHud& m_Hud;
  std::bitset<kButtons> m_PreBtnState;
  std::unique_ptr<clsCircleProgress> m_ZhaoShiProgress;
};
