#pragma once

#include <string>
#include <vector>

#include "base/row/rowTable.h"
#include "feature/growth/growthStep.h"

class clsCompBaseUI;

// Iron makes a building better: one talent after the other, and what they add sums up. Windows and
// the practice server read the same rows.
struct TalentRow {
  void Read(RowReader& in);

  static std::vector<const TalentRow*> Of(int building);    // in their order; most have none
  static const TalentRow* After(int building, int talent);  // or none
  static GrowthStep StepTo(const TalentRow* next, int heroLevel);

  std::string Effect() const;

  int id = 0;
  int TalentCost = 0;
  int LevelLimit = 0;  // of the hero, or the highest tier of the missions that it adds

  double Warehouse = 0, Production = 0;  // of the alchemy factory
  int CT = 0;                            // percent

  int MaxNum = 0;       // missions of the bounty hunter at a time
  int MaxFreshNum = 0;  // refreshes of them
  int Shorter = 0;      // percent of their time
};

// That of the building, over the page of the home town.
void OpenTalents(clsCompBaseUI& homeTown, int building);
