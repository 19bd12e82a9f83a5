#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "base/row/rowTable.h"
#include "feature/growth/fightingCal.h"
#include "feature/growth/growthStep.h"

// Rings, necklaces and amulets, whose lines are up to chance; a sword gets such lines when it is
// washed. Clients and the server read the same rows.
struct OrnamentRules {
  static const OneRow<OrnamentRules> kTable;
  void Read(RowReader& in);

  AttributeGains Lines;  // the most that each adds. Messages name it by its place, from 1 on
  int PlaceOf(Name counter) const;  // 0 = there is no such line

  // How much of that a piece reaches, by the level of who finds it: players see a star for each.
  std::vector<std::pair<int, double>> Makes;
  int MakeAt(int heroLevel) const;  // from 1 on
  double MostOf(Name counter, int make) const;

  std::vector<double> QUALITY_RANGE;  // the shares of the most at which a line takes finer colours

  std::map<int, Rewards> Melted;                // what the furnace makes of a piece, by its quality
  Reward Refine, Wash, Devolve, Engrave, Gild;  // prices; that of refining grows with each step

  static constexpr int kMostPlus = 10, kLongestName = 8;
  GrowthStep After(int level) const;  // its way to the next level
};

bool IsOrnament(const ItemRow& item);
// What can be refined and washed. It is worn in the place of its Series.
bool IsRefined(const ItemRow& item);
int CountLines(const ItemRow& item);
const ItemRow* GildedOf(const ItemRow& item);  // a purple ornament in orange; none for others

// What lines add, which are a list of { key, value }, and its power to somebody of that level.
AttributeGains GainsOfLines(const Table& AttributeInfos, int level);

// A line in the colour that it reaches.
std::string GetAccessoryAttrName(Name counter, double value);
