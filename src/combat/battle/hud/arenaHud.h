#pragma once

#include <vector>

#include "combat/battle/hud/hudWidgets.h"
#include "screen/scene/sceneObj.h"

class BattleHud;
class clsBaseFighter;

// A companion's portrait in a duel. It flashes during the final skill and is grey once the
// companion has fallen; a tap asks for its common skill.
class clsArenaMercenaryIcon : public clsCompBaseUI {
  GAME_CLASS(clsArenaMercenaryIcon, clsCompBaseUI)

 public:
  void OnCreate(const clsBaseFighter& companion);
  void OnUpdate();
  void OnDestroy() override;

  void PlayFlash(bool on);
  void UseSkill() { SetIsClickIcon(false); }  // it has done what it was asked for

  SAVE_VAR(ObjUid, Uid)
  SAVE_VAR(int, ItemId)
  SAVE_VAR(bool, IsClickIcon)
  SAVE_VAR(double, CountTime)  // seconds until a common skill may come

 private:
  void ShowIcon();
  void InitEvent();

  Ref<Sprite> m_Icon;
  Ref<Node> m_DeadIcon, m_AskedLab;
  Ref<Flash> m_Flash;
  NumberLabel m_CountLab;
};

// What stands in for the HUD in a duel that runs by itself: both names, the time, the portraits.
class ArenaHud {
 public:
  explicit ArenaHud(BattleHud& hud) : m_Hud(hud) {}

  void Show();
  bool IsShown() const { return m_ArenaBaseUI != nullptr; }
  void PlayCountFlash();
  void RemoveCountFlash() { RemoveFlash(m_CountFlash); }  // the duel begins
  void IniitArenaInfo();
  void ShowArenaShade(bool on);
  void OnUpdate();
  void OnHide();

  Ref<Node> GetCountNode() const;
  clsArenaMercenaryIcon* GetMerIcon(ObjUid uid) const;  // or none

  // Whether a companion may use its common skill. All of one side share a cooldown, and those of
  // the opponent need not be asked.
  bool CheckCommondCD(ObjUid Uid) const;
  void OnCommonSkill(ObjUid Uid);  // it begins
  bool m_IsArenaAuto = false;      // none has to be asked for it

 private:
  void UpdateArenaMerInfo();
  void AddPortraits();
  double GetWaitAfter(std::optional<double> CommonSkillTime) const;  // ms

  BattleHud& m_Hud;
  std::unique_ptr<clsCompBaseUI> m_ArenaBaseUI;
  std::vector<std::unique_ptr<clsArenaMercenaryIcon>> m_Portraits;
  Ref<Flash> m_CountFlash;
  double m_CommonSkillCD = 0;  // ms
};
