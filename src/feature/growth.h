#pragma once

#include <map>
#include <set>

#include "base/module.h"
#include "core/table.h"

// How the hero's gear, companions, skills and titles grow. The items and companions themselves
// change by messages of their own; these tell what was done to them. Badges hear of it on
// EventMgr().
class Growth : public Module {
 public:
  Growth();

  // Levels of the hero's skills and talents; 0 for those that are not learnt.
  int GetSkillLevelById(int id) const { return LevelIn(told.skills, id); }
  int GetGiftLevelById(int id) const { return LevelIn(told.gifts, id); }

  struct Titles {
    std::map<int, Table> HonorList;  // by id
    std::set<int> FullFrameList;     // groups of which the hero has all titles
    int ActivedHonorId = 0, ActivedFrame = 0;
    double FightAdd = 0;
  };
  const Titles& GetTitles() const { return told.titles; }
  void SeeTitles();  // none of them is new any more

  void ClearData() override { told = {}; }

 private:
  using Levels = std::map<int, int>;
  static int LevelIn(const Levels& levels, int id) {
    const auto found = levels.find(id);
    return found == levels.end() ? 0 : found->second;
  }

  void InstallGear();
  void InstallCompanions();
  void InstallSkills();
  void InstallTitles();

  struct Told {
    Levels skills, gifts;
    Titles titles;
  } told;
};

Growth& growth();
