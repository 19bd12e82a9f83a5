#pragma once

#include <optional>
#include <string_view>

#include "core/name.h"

class clsCombatScene;
class clsSceneObj;
struct StageRow;

// All that lies over a running battle: buttons, clock, counters and the panels of the team.
class BattleHud {
 public:
  explicit BattleHud(clsCombatScene& scene) : m_Scene(scene) {}

  // ---- The life of the scene

  void InitUi();  // hidden until the stage starts
  void BindHero(clsSceneObj& hero);
  // The loading screen has gone: the HUD shows, with the banners and goals of the stage, if any.
  void OnStageStart(const StageRow* stage);
  void Step();           // the sight and the cooldowns
  void HideForResult();  // and with it the joystick and all input
  void OnHide();

  // ---- What the stage's messages bring

  void ShowStageButton(const StageRow& stage);
  void ShowMoneyComp();
  void EnableShotBtn(bool on);      // the switch between the fixed and the free camera
  void ShowCountTime(double Time);  // seconds from the stage's CurrentTime
  void StopCountTime();
  void AddWareTime(int Count);
  void AddBuffAtr();
  void UpdateSecret(std::optional<int> Progress = {});
  void ShowArenaShade(bool on);
  void RemoveCountFlash();  // the duel begins

  // ---- Statistics

  void UpdateCombatStat();  // from the stage's CombatStat, which the server has changed
  void SaveCombatStat();    // into it
  void SendCombatMeanData();

  // ---- What fighters show

  void ShowSightIcon();
  void HideSightIcon();
  void ChangeSkillBtnIcon(Name SlotName, Name SpriteName);
  void ShowMercenaryChat(int MercenaryId, std::string_view Text);
  void UpdateWinInfo();  // a monster has fallen
  void SeekMoney(double Num);

 private:
  clsCombatScene& m_Scene;
};
