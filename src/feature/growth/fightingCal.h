#pragma once

#include <string>
#include <utility>
#include <vector>

#include "core/name.h"
#include "feature/growth/skillRows.h"

class clsCoreObj;
class clsItemData;
class clsMercenaryData;

// What gains are worth in combat power. The figures are whole, but for that of a plain list.

using AttributeGains = std::vector<std::pair<Name, double>>;  // attribute counter, amount

// With `IsInObj` for the fighter, by its kind; otherwise by what holds for everybody.
double CalFightingByAtts(clsCoreObj* Obj, const AttributeGains& Atts, bool IsInObj);

// What they are worth to a companion of that level, with and without points and effects.
double PowerOfGains(const AttributeGains& gains, int level);
inline const Name kWorthOfEffect = "AddSpecialPowerDelta";  // power for what no attribute tells

double CalWeaponFighting(clsMercenaryData* companion);
double CalRuneFighting(clsCoreObj* Obj, const clsItemData& rune, bool IsInObj);
double CalItemFighting(clsCoreObj* Obj, const clsItemData* item, bool IsInObj);  // only runes count
double CalAllRuneFightingByMercenary(clsMercenaryData* companion);
double CalGiftAndStarFighting(clsMercenaryData* companion);
// Of a companion of anybody, by the levels of his skills or talents.
double CalSkillFighting(int companion, const LearntLevels& skills);
// What talents are worth beside the attributes that they add.
double CalGiftFighting(int companion, const LearntLevels& talents);
AttributeGains GainsOfTalents(int companion, const LearntLevels& talents);

bool IsPercentage(Name counter);                         // and no number of points
std::string DescribeGains(const AttributeGains& gains);  // "物理攻击+5%  生命+3"
// How much the first of them is: "5%" or "120".
std::string CalActivedTitleFighting(const AttributeGains& Atts);
