#include "combat/battle/hud/hudSkillButtons.h"

#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/input/battleTouchMgr.h"

void HudSkillButtons::SkillCoolDown(Name button, double left, double total, Ring ring) {
  if (CurBattle()) CurBattle()->hud().cooldowns.SkillCoolDown(button, left, total, ring);
}

void HudSkillButtons::SkillCoolDownSubTime(Name button, double left, double total) {
  if (CurBattle()) CurBattle()->hud().cooldowns.SkillCoolDownSubTime(button, left, total);
}

void HudSkillButtons::SkillCoolDownCount(Name button, int charges) {
  if (CurBattle()) CurBattle()->hud().cooldowns.SkillCoolDownCount(button, charges);
}

void HudSkillButtons::SkillCoolDownBlockBtn(Name button, bool isBlocked) {
  if (CurBattle()) CurBattle()->hud().cooldowns.SkillCoolDownBlockBtn(button, isBlocked);
}

void HudSkillButtons::ChangeSkillBtnIcon(SkillSlot slot, Name sprite) {
  if (CurBattle()) CurBattle()->hud().ChangeSkillBtnIcon(slot, sprite);
}

void HudSkillButtons::ShowExSkillBtn() {
  if (CurBattle()) CurBattle()->hud().exSkills.ShowExSkillBtn();
}

void HudSkillButtons::HideFetterSkill() {
  clsBattleTouchMgr* const touches = CurTouchMgr();
  if (touches && touches->fetter.IsViewing()) touches->fetter.SetFetterSkillView(false);
}

void HudSkillButtons::ShowCharge(int step) {
  if (CurBattle()) CurBattle()->hud().flashes.ShowBracketFlash(step);
}

bool HudSkillButtons::IsSkillBtnDown(SkillSlot slot) const {
  return CurTouchMgr() && CurTouchMgr()->IsSkillBtnDown(slot);
}

void HudSkillButtons::NextFuncOnBtnUp(SkillSlot slot, Closure<void(double)> action) {
  if (CurTouchMgr()) CurTouchMgr()->NextFuncOnBtnUp(slot, std::move(action));
}
