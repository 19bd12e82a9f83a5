#pragma once

#include "core/name.h"

class BattleHud;
struct ExSkillButton;

// The four buttons for the skills that the hero is lent. One that is used up leaves no gap.
class ExSkills {
 public:
  explicit ExSkills(BattleHud& hud) : m_Hud(hud) {}

  void ShowExSkillBtn();
  void CastExSkillByData(Name BtnName);  // "Ex1Skill"

 private:
  void Dress(const ExSkillButton& entry);
  void ShowCooldown(const ExSkillButton& entry);

  BattleHud& m_Hud;
};
