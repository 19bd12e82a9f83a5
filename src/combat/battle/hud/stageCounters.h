#pragma once

#include <optional>

#include "combat/battle/hud/hudWidgets.h"
#include "screen/widget/mainNumberComp.h"

class BattleHud;
struct StageRow;

// What the HUD counts for a stage: its time, its waves, its money.
class StageCounters {
 public:
  explicit StageCounters(BattleHud& hud) : m_Hud(hud) {}

  void ShowCountTime(double Time);  // seconds from the stage's CurrentTime
  void StopCountTime() { m_CountTime.reset(); }
  bool IsCounting() const { return m_CountTime.has_value(); }

  void SetAllWaveTime(const StageRow& stage);
  void AddWareTime(int Count);

  void ShowMoneyComp();
  void SeekMoney(double Num);

  void ShowBonus(const std::string& text);  // of an unattended stage

  void OnHide();

 private:
  void UpdateCountTime();
  void ShowSeconds(int seconds);

  BattleHud& m_Hud;
  std::optional<double> m_CountTime;
  NumberLabel m_Clock;  // "01:15", or whole seconds as pictures
  Ref<Node> m_DigitsNode;
  std::unique_ptr<clsMainNumberComp> m_Digits, m_Money;
  bool m_RoundsUp = false;
  int m_AllWaveTime = 2;
  double m_MoneyNum = 0;
};

// "01:15". Half a second counts as a whole one.
std::string ChangeTimeToString(double Num);
