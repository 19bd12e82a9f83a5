#pragma once

#include "base/module.h"

class clsCompBaseUI;
class clsMercenaryData;

// The window about the skills and talents of the companions. The growth module has their levels.
class Skills : public Module {
 public:
  Skills();
  void ClearData() override { m_Place = m_Talent = 0; }

 private:
  void ShowSkills(clsCompBaseUI& page, const clsMercenaryData& companion);
  void ShowTalents(clsCompBaseUI& page, const clsMercenaryData& companion);
  void ShowTalent(clsCompBaseUI& page);

  int m_Place = 0;   // of the chosen skill, among those of any companion
  int m_Talent = 0;  // whose frame is open
};
