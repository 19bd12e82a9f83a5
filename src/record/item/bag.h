#pragma once

#include <set>
#include <vector>

#include "record/item/itemRow.h"
#include "record/recordMgr.h"

class clsItemData;

// What the hero has. The server owns it, and its messages change this mirror; the hero's record
// shows the stacks as ItemList. Without a hero the bag is empty.
class Bag : public Module {
 public:
  using Items = std::vector<Ref<clsItemData>>;

  Bag();
  ~Bag() override;

  // ---- What the server tells

  void Put(const Value& Info);  // into the stack of its Uid, as far as there is room
  void Drop(const Value& Uid);
  void Tell();  // the hero's record raises ItemList: after each message

  // ---- Stacks

  Ref<clsItemData> Find(const Value& Uid) const;
  Ref<clsItemData> GetItemDataByUid(const Value& Uid) const;  // also one that is gone
  Ref<clsItemData> GetItemDataById(const Value& ItemId) const;
  // As the bag shows them, without those that the tables lack.
  Items GetItemBySort(Name Sort) const;
  Items GetItemByItemType(const std::vector<Name>& Categories) const;
  // Those that the player can part with: neither worn nor locked.
  Items GetItemByTypeByQuality(const std::vector<Name>& Categories,
                               const std::vector<int>& Qualities) const;

  // ---- Counts

  // Of what can be paid with: neither worn nor locked, and not grown unless a filter takes that.
  // Also of a currency, which the filter does not concern.
  using Filter = Closure<bool(const clsItemData&)>;
  double GetItemAmountByItemId(int ItemId, const Filter& filter = {}) const;
  double CountAtLevel(int ItemId, int Level) const;  // of soul stones; others are all alike
  double CountOwned(int ItemId, int Level) const;    // likewise, also what can't be paid with
  bool Has(const Value& ItemId) const { return static_cast<bool>(GetItemDataById(ItemId)); }
  bool IsHaveBoxToUse() const;

  // ---- What the hero wears

  Ref<clsItemData> GetCurWeaponByUser() const;
  Name GetCurWeaponAttributeByUser() const;  // its element, if any
  Items GetFurnishAccessoryItem() const;

  // ---- What is new: the first of its kind, until the player has looked at it

  void InsertNewItem(const Value& Uid) { m_New.insert(Uid.Number()); }
  bool IsCheckIsNewItem(const Value& Uid) const { return m_New.contains(Uid.Number()); }
  void DeletNewItemUid(const Value& Uid) { m_New.erase(Uid.Number()); }

  // Gear that has come, until the player has looked at it: each piece, and the first weapon of its
  // series.
  void InsertNewly(const clsItemData& item);
  bool ItemIsNewly(const clsItemData& item) const;
  void RemoveNewly(const clsItemData& item);

  void ClearData() override;

 private:
  Table Stacks() const;
  template <class Fits>
  Ref<clsItemData> First(const Fits& fits) const;
  template <class Fits>
  Items Sorted(const Fits& fits) const;
  template <class Fits>
  double Sum(int ItemId, const Fits& fits) const;

  Records<clsItemData> m_Records;  // those that are gone, too
  std::set<double> m_New, m_Newly;
};

Bag& bag();
