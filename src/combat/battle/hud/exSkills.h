#pragma once

#include "core/name.h"

class BattleHud;
struct ExSkillButton;
struct SkillInfo;

// The four buttons for the skills that the hero is lent. One that is used up leaves no gap.
class ExSkills {
 public:
  explicit ExSkills(BattleHud& hud) : m_Hud(hud) {}

  void ShowExSkillBtn();
  void CastExSkillByData(Name BtnName);         // "Ex1Skill"; as soon as the hero can act
  void OnUpdate();
  const SkillInfo* FindSkill(int place) const;  // that of the first button, the second ...

 private:
  void Dress(const ExSkillButton& entry);
  void ShowCooldown(const ExSkillButton& entry);

  BattleHud& m_Hud;
  Name m_Waiting;  // pressed while he could not
};
