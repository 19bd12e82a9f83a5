#pragma once

#include <algorithm>
#include <map>
#include <set>

#include "base/module.h"
#include "core/table.h"
#include "feature/growth/skillRows.h"

// How the hero's gear, companions, skills and titles grow. The items and companions themselves
// change by messages of their own; these tell what was done to them. Badges hear of it on
// EventMgr().
class Growth : public Module {
 public:
  Growth();

  // Levels of the hero's skills and talents; 0 for those that are not learnt.
  const LearntLevels& Skills() const { return told.skills; }
  const LearntLevels& Talents() const { return told.gifts; }
  int GetSkillLevelById(int id) const { return LevelIn(told.skills, id); }
  int GetGiftLevelById(int id) const { return LevelIn(told.gifts, id); }
  int SkillPointPurchases() const { return told.purchases; }  // of today
  double NextSkillPoint() const { return told.nextPoint; }    // game time; 0 before it is known

  struct Titles {
    std::map<int, Table> HonorList;  // by id
    std::set<int> Open;              // that can be won
    std::set<int> FullFrameList;     // groups of which the hero has all titles
    int ActivedHonorId = 0;
    int ActivedFrame = 0;  // the group that has become whole last
    double FightAdd = 0;
  };
  const Titles& GetTitles() const { return told.titles; }
  // As their window opens, where the new ones stay marked until it opens again.
  enum NewTitle { kNewTitle = 1, kSeenTitle };
  void SeeTitles();

  void ClearData() override { told = {}; }

 private:
  void InstallCompanions();
  void InstallSkills();
  void InstallTitles();

  struct Told {
    LearntLevels skills, gifts;
    double nextPoint = 0;
    int purchases = 0;
    Titles titles;
  } told;
};

Growth& growth();
