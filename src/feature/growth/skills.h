#pragma once

#include "base/module.h"
#include "feature/growth/skillRows.h"

// What the hero's companions have learnt, as the server tells it.
class Learnt : public Module {
 public:
  Learnt();

  // Levels of skills and talents; 0 for those that are not learnt.
  const LearntLevels& Skills() const { return told.skills; }
  const LearntLevels& Talents() const { return told.gifts; }
  int GetSkillLevelById(int id) const { return LevelIn(told.skills, id); }
  int GetGiftLevelById(int id) const { return LevelIn(told.gifts, id); }
  int SkillPointPurchases() const { return told.purchases; }  // of today
  double NextSkillPoint() const { return told.nextPoint; }    // game time; 0 before it is known
  void ClearData() override { told = {}; }

 private:
  struct Told {
    LearntLevels skills, gifts;
    double nextPoint = 0;
    int purchases = 0;
  } told;
};

Learnt& learnt();
