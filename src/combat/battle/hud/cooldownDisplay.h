#pragma once

#include <vector>

#include "combat/battle/hud/hudWidgets.h"
#include "combat/skill/skillButtons.h"
#include "screen/widget/circleProgress.h"

// The countdowns on the skill buttons. They stand while the battle rests.
// Buttons go by their names in the layout, and times are seconds.
class CooldownDisplay {
 public:
  using Ring = SkillButtons::Ring;

  void InitCoolDownUI(const clsCompBaseUI& ui);
  void UpdateSkillCoolDown();
  void OnHide();

  void SkillCoolDown(Name BtnName, double left, double length, Ring ring = Ring::Masked);
  void SkillCoolDownSubTime(Name BtnName, double left, double length);
  void SkillCoolDownBlockBtn(Name BtnName, bool IsBlock);
  void SkillCoolDownCount(Name BtnName, int charges);

  void Darken(Name BtnName, bool on);   // while it does not cool down
  bool IsReady(Name BtnName) const;     // neither cooling down nor dark
  void SkillBtnStatus(bool IsAllowed);  // of all but the final skill and the dodge
  void EndAll();                        // in the next step

  // Whether a button looks ready.
  void ShowBtnCdByName(Name BtnName, bool IsNotBlock);
  void EndBtnCdByName(Name BtnName);

 private:
  struct Slot {
    Name name;
    bool isOrdinary = false;
    Ref<Node> mask, forbid, ready, CoolDownIcon;
    std::unique_ptr<clsCircleProgress> Progress, WaitProgres;
    NumberLabel CountLab, SkCountLab;
    int CdFlash = 0;
    bool IsStartCD = false;
    double LastTime = 0;

    void Start(double left, double length, bool NoBlock, bool IsWaitCD);
    void SetTime(double left, double length);
    void ShowCount(bool on) const;
    void ShowReady(bool IsNotBlock) const;
    void HideReady() const;
    void Finish();
  };

  void AddSlot(const clsCompBaseUI& ui, const std::string& group, const std::string& button);
  Slot* Find(Name BtnName);  // or none
  Slot* FindOrLog(Name BtnName);

  std::vector<Slot> m_AllSkillCoolDownProgress;
};
