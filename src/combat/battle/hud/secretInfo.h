#pragma once

#include <optional>

#include "combat/battle/hud/hudWidgets.h"
#include "combat/battle/stage/stageType.h"

class BattleHud;

// Progress and time of a secret stage or a guild's side line. It shares its corner with the meter
// of damage, and shows once the team's room is known.
class SecretInfo {
 public:
  explicit SecretInfo(BattleHud& hud) : m_Hud(hud) {}

  void Show(StageTraits::Info kind);
  void CloseSecretInfoFrame();

  void UpdateSecret(std::optional<int> Progress = {});  // percent; none begins anew
  void UpdateTimeLab(int seconds) { m_TimeLab.Show(seconds); }
  void IsClickBtn(bool isOpen);  // false folds it away

 private:
  void Refresh(StageTraits::Info kind);
  void CreateSecretInfoFrame();

  BattleHud& m_Hud;
  std::unique_ptr<clsCompBaseUI> m_SercertInfoFrame;
  NumberLabel m_TimeLab;
};
