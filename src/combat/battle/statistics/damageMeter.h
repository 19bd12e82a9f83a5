#pragma once

#include <memory>
#include <optional>
#include <string>

#include "screen/widget/compBaseUI.h"

class BattleHud;

// The HUD's meter of the damage that the hero and its companions deal in a second, and the frame
// with everybody's sums. Both read the stage's CombatStat.
class DamageMeter {
 public:
  explicit DamageMeter(BattleHud& hud) : m_Hud(hud) {}

  void Start();          // with the stage's countdown
  void OnDamageDealt();  // the mean counts from the first
  void OnHide();

  void UpdateDpsFrame();  // shows or hides it
  void HideDpsFrame();
  bool IsDpsFrameShown() const { return m_CombatDPSFrame && m_CombatDPSFrame->IsVisible(); }
  void UpdateData();  // a sum has changed

  void SaveCombatStat();    // from the fighters into CombatStat
  void UpdateCombatStat();  // and back, when the server has changed it
  void SendCombatMeanData() const;

 private:
  void UpdateDps();

  BattleHud& m_Hud;
  std::optional<double> m_MeanHurtNum;
  std::optional<double> m_DpsFristHurTime;  // battle clock
  std::unique_ptr<clsCompBaseUI> m_CombatDPSFrame;
};

double GetCurAllHurtSum();                  // of the hero and its companions
std::string GetDpsPercent(double MeanNum);  // how it stands among all who played the stage
std::string TransformDpsNum(double Num);    // "123.5万"
