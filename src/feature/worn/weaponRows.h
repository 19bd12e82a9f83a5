#pragma once

#include <string>
#include <vector>

#include "feature/growth/fightingCal.h"
#include "feature/growth/growthStep.h"

struct BuffRow;

// The weapons of companions and the runes in them, as the tables have them. Clients and the server
// read the same rows.

// ---- A weapon

// Each tenth level is the step into the next tier.
constexpr int kLevelsOfTier = 10;
constexpr int TierOfWeapon(int level) { return level / kLevelsOfTier; }
constexpr bool IsTierNext(int level) { return (level + 1) % kLevelsOfTier == 0; }

std::string LevelOfWeapon(int level);  // as it is told: "6阶 Lv.1"; the last tier has no levels
GrowthStep WeaponStepAfter(int level, int companionLevel);
AttributeGains GainsOfWeapon(int level);

// ---- A rune

constexpr int kRuneSlots = 6;  // of each weapon
constexpr int kMostOfRune = 25;

bool IsRune(int ItemId);
std::vector<int> AllRunes();  // that there are
// A golden one may change its nature for good with each level that it gains by food, and does so at
// the latest with the last.
bool IsEssence(int ItemId);
constexpr int kMutatesOneIn = 8;
AttributeGains GainsOfRune(int ItemId, int level, const Table& ExtraInfo = {},
                           bool isMutated = false);
double RuneExpOf(int level);  // what it needs for the next one
// What a rune gains that it is fed to; 0 for what none eats. Nothing that it has eaten is lost.
double FoodIn(int ItemId, int level, double exp);

// ---- Runes that belong together

struct RuneSuitRow {
  static const RowTable<RuneSuitRow> kTable;
  void Read(RowReader& in);

  // How many different ones of its runes are among these.
  int CountIn(const std::vector<int>& items) const;

  std::string name;
  std::vector<Id<ItemRow>> Runes;
  std::vector<AttributeGains> parts;  // by the number of runes
  Id<BuffRow> Effect;                 // with all of them
};
AttributeGains GainsOfSuits(const std::vector<int>& items);
std::vector<int> EffectsOfSuits(const std::vector<int>& items);  // buffs
