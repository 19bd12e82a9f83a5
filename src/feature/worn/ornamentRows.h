#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "base/row/rowTable.h"
#include "feature/growth/fightingCal.h"
#include "feature/growth/growthStep.h"

struct BuffRow;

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

  std::map<int, Rewards> Melted;  // what the furnace makes of a piece, by its quality
  // Prices; that of refining grows with each step.
  Reward Refine, Wash, Devolve, Engrave, Gild, Advance, Develop, Polish, Forge;
  // The skill of a sword: its first level, and what each adds to the damage.
  Reward Skill;
  std::vector<double> SkillValues;
  Id<BuffRow> SkillBuff;
  std::map<int, AttributeGains> Gems;  // by item

  static constexpr int kMostPlus = 10, kLongestName = 8;
  // To the next level, which raises the lines that a piece has.
  GrowthStep After(int level, const Table& lines) const;
  GrowthStep SkillAfter(int level) const;
  // While the lines of a sword can have better values. What they can have grows with the hero.
  GrowthStep ToPolish(const Table& lines, int heroLevel) const;
};

// Both can be refined and washed. They are worn in the place of their Series.
bool IsOrnament(const ItemRow& item);
bool IsSword(const ItemRow& item);
inline bool IsRefined(const ItemRow& item) { return IsOrnament(item) || IsSword(item); }
constexpr int kHeavyGun = 2111;  // can be developed
int CountLines(const ItemRow& item);
const ItemRow* GildedOf(const ItemRow& item);     // a purple ornament in orange; none for others
const ItemRow* NextSwordOf(const ItemRow& item);  // in a finer colour, if there is one
const ItemRow* OtherSwordOf(const ItemRow& item);  // of the other element; none for a plain one

bool HasHole(const ItemRow& item);
inline const Name kGem = "Gem";         // an entry of ExtraInfo
int GemAmong(const Table& ExtraInfo);   // an item; 0 = the hole is empty
const ItemRow* FinerGemOf(int ItemId);  // none for the finest, and for what is no gem
constexpr int kGemsForNext = 3;

double RoundedLine(double value);  // as pieces have it

// What a piece adds by its lines, a list of { key, value }, and by the gem in it.
AttributeGains GainsOfLines(const Table& AttributeInfos, int level, const Table& ExtraInfo = {});

// A line in the colour that it reaches.
std::string GetAccessoryAttrName(Name counter, double value);
