#pragma once

#include <array>
#include <vector>

#include "combat/battle/frame/frames.h"

// The pause's first tab: the stage's goals, and the way out.
class clsCombatWarNewsPanel : public clsCompBaseUI {
  GAME_CLASS(clsCombatWarNewsPanel, clsCompBaseUI)

 public:
  void OnCreate(FrameCallback CallBack);

 private:
  void InitInfo();
};

// Its second: the settings that can be changed in a fight. Nothing holds before it is saved.
class clsCombatSystemSettingPanel : public clsCompBaseUI {
  GAME_CLASS(clsCombatSystemSettingPanel, clsCompBaseUI)

 public:
  void OnCreate(FrameCallback CallBack);

 private:
  void UpdateUI();
  void Apply() const;

  std::vector<Value> m_Pending;  // one for each setting
};

// The pause. It fades out before it calls back.
class clsCombatExitFrame : public clsStageFrame {
  GAME_CLASS(clsCombatExitFrame, clsStageFrame)

 public:
  void OnCreate(FrameCallback CallBack);
  void OnDestroy() override;

 private:
  void OnTouch(int Num);
  std::unique_ptr<clsCompBaseUI> NewPanel(int Num);
  void FadeAndClose();

  FrameCallback m_CallBack;
  std::array<std::unique_ptr<clsCompBaseUI>, 2> m_Panels;  // each from its first showing on
};

// Who the hero is, and what its buttons do. A tap closes it.
class clsRoleIntroduceFrame : public clsStageFrame {
  GAME_CLASS(clsRoleIntroduceFrame, clsStageFrame)

 public:
  void OnCreate(int MercenaryId, FrameCallback onClose);
};
