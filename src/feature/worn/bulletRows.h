#pragma once

#include "feature/growth/growthStep.h"

// Magazines, the items of the kind "子弹": the guns that take them, and how they grow. Clients and
// the server read the same rules.

const ItemRow* FindMagazine(int ItemId);  // none if it is something else
bool TakesMagazine(const ItemRow& gun, const ItemRow& magazine);

// By the Quality of the item: setting/item/bullet_cfg.
struct MagazineRow {
  static const RowTable<MagazineRow> kTable;
  void Read(RowReader& in);
  static const MagazineRow& Of(int ItemId);

  double Food = 0;  // the experience that one is worth, beside what it has eaten
  int Levels = 0;   // the last one
  Rewards Breaks;   // what each fifth level takes before it goes on

  int LevelsAfter(int BreakTime) const;  // as far as it can grow by then
  GrowthStep BreakAfter(int level, int BreakTime) const;
};

double MagazineExpOf(int level);                // what it needs for the next one
double EatenByMagazine(int level, double exp);  // all that has brought it there
int BreaksOfMagazine(int BreakTime);            // a damaged account may have any
constexpr int kPlainMagazine = 49005;           // as which a rebirth gives back what it has eaten
constexpr int kMagazineRebirth = 20;            // diamonds
