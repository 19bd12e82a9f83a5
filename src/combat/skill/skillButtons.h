#pragma once

#include "base/module.h"
#include "combat/skill/skillInfo.h"
#include "core/closure.h"

// The hero's skill buttons, as the skills see them. By themselves they show nothing and none is
// held; the HUD installs its own with Client::Provide.
class SkillButtons : public Module {
 public:
  enum class Ring {
    Masked,  // the button is dark while it runs
    Open,
    Window,  // the time that is left to cast again
  };

  // Buttons go by ButtonOf(slot); any other name is to be ignored. Times are seconds.
  virtual void SkillCoolDown(Name /*button*/, double /*left*/, double /*total*/, Ring) {}
  virtual void SkillCoolDownSubTime(Name /*button*/, double /*left*/, double /*total*/) {}
  virtual void SkillCoolDownCount(Name /*button*/, int /*charges*/) {}
  virtual void SkillCoolDownBlockBtn(Name /*button*/, bool /*isBlocked*/) {}

  virtual void ChangeSkillBtnIcon(SkillSlot, Name /*sprite*/) {}
  virtual void ShowExSkillBtn() {}   // those of the hero's casting.m_ExSkillData
  virtual void HideFetterSkill() {}  // the partner's button, if it shows
  // How far the skill is charged whose button is held: 1, then 2, and 0 at the end.
  virtual void ShowCharge(int /*step*/) {}

  virtual bool IsSkillBtnDown(SkillSlot) const { return false; }
  // Once, when the button that is held now is let go, with the ms since it was pressed.
  virtual void NextFuncOnBtnUp(SkillSlot, Closure<void(double held)> /*action*/) {}
};

SkillButtons& skillButtons();
