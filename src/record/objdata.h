#pragma once

#include <string>

#include "core/value.h"

// Rows of the tables that the records stand on. Each gives nothing where there is none.
namespace objdata {

Value GetRoleCfg(const Value& TypeId);
Value GetLevelCfg(const Value& level);  // what a player needs and gets there
// The variable of the hero's record that counts a currency. Empty for any other item.
Name CurrencyOf(int ItemId);
// Of the hero's level unless another is given; of level 0 while there is no hero.
Value GetVipInfo(const Value& VipLevel = {});

// An attribute as a view shows it. Fails on one that the companions' table does not know.
struct AttrInfo {
  std::string name;
  Value value;
  bool IsPer;  // a percentage
};
AttrInfo GetAttrInfo(Name AttrKey, const Value& AttrVal = {});

void CallBackStopLoadingMusic();  // the role has entered the game

}  // namespace objdata
