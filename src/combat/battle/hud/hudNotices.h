#pragma once

#include <optional>

#include "base/client.h"
#include "combat/battle/hud/hudWidgets.h"
#include "core/closure.h"

class BattleHud;
enum class HudButton;
struct StageRow;

// What the HUD tells for a moment: the stage's goal, a skill's tips, joint attacks, the network.
class HudNotices {
 public:
  explicit HudNotices(BattleHud& hud) : m_Hud(hud) {}

  void InitUi();
  void OnStageStart(const StageRow& stage);
  void OnHide();
  void ShowGoal();  // of the stage, for a moment
  void OnMonsterFights(int MonsterId) const;

  void ShowSkillTipsFrame(HudButton tips);
  void CloseSkillTipsFrame() { Destroy(m_SkillTipsFrame); }

  // The banner of a companions' joint attack takes two seconds. Without a skill it ends at once.
  void PlayFetterShowBySkillId(int SkillId, Closure<void()> CallBack);

  void HandleWifiStatus(std::optional<double> PingTime);  // ms

 private:
  void ShowPing(double ms);
  void PlayTypeFlash(const StageRow& stage);
  void ShowComboView(int MId1, int MId2);

  BattleHud& m_Hud;
  std::unique_ptr<clsCompBaseUI> m_SkillTipsFrame, m_FetterNode;
};

// How many of the three bars of the network's icon show.
constexpr int WifiBars(double PingTime) { return PingTime <= 150 ? 3 : PingTime <= 300 ? 2 : 1; }
