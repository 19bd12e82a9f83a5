#pragma once

#include "combat/skill/skillButtons.h"

// Takes what skills ask of their buttons to the battle that is shown, if any.
class HudSkillButtons : public SkillButtons {
 public:
  void SkillCoolDown(Name button, double left, double total, Ring ring) override;
  void SkillCoolDownSubTime(Name button, double left, double total) override;
  void SkillCoolDownCount(Name button, int charges) override;
  void SkillCoolDownBlockBtn(Name button, bool isBlocked) override;

  void ChangeSkillBtnIcon(SkillSlot slot, Name sprite) override;
  void ShowExSkillBtn() override;
  void HideFetterSkill() override;
  void ShowCharge(int step) override;

  bool IsSkillBtnDown(SkillSlot slot) const override;
  void NextFuncOnBtnUp(SkillSlot slot, Closure<void(double held)> action) override;
};
