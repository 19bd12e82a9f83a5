#pragma once

#include "base/clsCoreObj.h"
#include "record/item/itemRow.h"

// A stack of items that the hero has, or one that is only shown. Its header is heavy: only the bag
// and who asks for a stack's own values include it.
class clsItemData : public clsCoreObj {
  GAME_CLASS(clsItemData, clsCoreObj)

 public:
  // The columns of its row that are variables here, and over them what is given. Again on the same
  // record, it renews what it carries.
  void OnCreate(const Value& Oci = {}) override;
  const ItemRow* GetItemCfg() const { return ItemRow::Find(GetItemId(), GetLevel()); }
  bool IsWorn() const { return GetPage() == 1; }
  bool IsLocked() const { return GetStatus() == 1; }
  bool HasGrown() const;  // something has been put into it
  bool IsSpare() const { return !IsWorn() && !IsLocked() && !HasGrown(); }  // can be paid with

  SAVE_VAR(double, Uid)
  SAVE_VAR(int, ItemId)
  SAVE_VAR(double, Amount)
  SAVE_VAR(std::string_view, Name)
  SAVE_VAR(std::string_view, Category)
  SAVE_VAR(std::string_view, Sort)
  SAVE_VAR(int, SortId)
  SAVE_VAR(int, Quality)
  SAVE_VAR(int, Page)
  SAVE_VAR(int, Grid)  // of the page; on page 1 the first is the weapon in hand
  SAVE_VAR(int, Level)
  SAVE_VAR(double, Exp)
  SAVE_VAR(int, Status)  // 1 = not to be spent
  SAVE_VAR(Table, ExtraInfo)

  // Weapons, relics and ammunition.
  SAVE_VAR(int, Series)
  SAVE_VAR(int, SkillLevel)
  SAVE_VAR(double, SkillValue)
  SAVE_VAR(int, ShenJiLevel)
  SAVE_VAR(double, ShenJiExp)
  SAVE_VAR(int, StarLv)
  SAVE_VAR(double, StarExp)
  SAVE_VAR(int, EnhanceLv)
  SAVE_VAR(double, EnhanceExp)
  SAVE_VAR(int, QualityValue)
  SAVE_VAR(int, BreakTime)    // 0 to 6
  SAVE_VAR(double, FireRate)  // ms between two shots at least
  SAVE_VAR(Table, RabbetList)
  SAVE_VAR(Table, AttributeInfos)

  // As the server tells them, for views.
  SAVE_VAR(Value, IsHasSpecialBuff)
  SAVE_VAR(Value, LockAttrRefresh)
  SAVE_VAR(Value, CacheExp)
  SAVE_VAR(Value, EngraveName)
  SAVE_VAR(Value, EngraveText)
  SAVE_VAR(Value, EngraveTime)
  SAVE_VAR(int, AttrRefreshTimes)
  SAVE_VAR(Value, AttrModelTimes)
  SAVE_VAR(Value, GoldLevel)
  SAVE_VAR(Value, WashPoint)
};
