#include "combat/battle/hud/battleHud.h"

#include "combat/battle/combatScene.h"
#include "screen/scene/baseTouchMgr.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/widget/comp2DJoystick.h"

// LATER(hud): all widgets. The scene and the stage's handlers call these at their times.

void BattleHud::InitUi() {}
void BattleHud::BindHero(clsSceneObj& /*hero*/) {}
void BattleHud::OnStageStart(const StageRow* /*stage*/) {}
void BattleHud::Step() {}
void BattleHud::OnHide() {}

void BattleHud::HideForResult() {
  StopCountTime();
  if (const Ref<clsBaseTouchMgr> touches = m_Scene.GetTouchMgr()) touches->EnableTouch(false);
  if (const Ref<clsComp2DJoystick> stick = m_Scene.GetJoystick()) stick->SetVisible(false);
  SceneUnitMgr().HideBuffUnit();
}

void BattleHud::ShowStageButton(const StageRow& /*stage*/) {}
void BattleHud::ShowMoneyComp() {}
void BattleHud::EnableShotBtn(bool /*on*/) {}
void BattleHud::ShowCountTime(double /*Time*/) {}
void BattleHud::StopCountTime() {}
void BattleHud::AddWareTime(int /*Count*/) {}
void BattleHud::AddBuffAtr() {}
void BattleHud::UpdateSecret(std::optional<int> /*Progress*/) {}
void BattleHud::ShowArenaShade(bool /*on*/) {}
void BattleHud::RemoveCountFlash() {}

void BattleHud::UpdateCombatStat() {}
void BattleHud::SaveCombatStat() {}
void BattleHud::SendCombatMeanData() {}

void BattleHud::ShowSightIcon() {}
void BattleHud::HideSightIcon() {}
void BattleHud::ChangeSkillBtnIcon(Name /*SlotName*/, Name /*SpriteName*/) {}
void BattleHud::ShowMercenaryChat(int /*MercenaryId*/, std::string_view /*Text*/) {}
void BattleHud::UpdateWinInfo() {}
void BattleHud::SeekMoney(double /*Num*/) {}
