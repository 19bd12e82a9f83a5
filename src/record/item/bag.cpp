#include "record/item/bag.h"

#include <algorithm>

#include "base/setting.h"
#include "core/tableTools.h"
#include "record/item/itemData.h"
#include "record/objdata.h"
#include "record/userMgr.h"

namespace {

bool IsSoulStone(const clsItemData& item) { return item.GetCategory() == "魂石"; }
bool HasLevel(const clsItemData& item, int Level) { return std::max(item.GetLevel(), 1) == Level; }

}  // namespace

Bag& bag() { return Client::Current().Get<Bag>(); }

Bag::Bag() = default;
Bag::~Bag() = default;

// ---- What the server tells

void Bag::Put(const Value& Info) {
  constexpr std::size_t kMost = 5000;
  const Value& Uid = Info["Uid"_n];
  const Ref<clsItemData> held = Find(Uid);
  if (held) return held->OnCreate(Info);
  Table stacks = Stacks();
  if (!UserMgr().Hero() || stacks.Size() >= kMost) return;
  if (m_Records.Count() >= 2 * kMost) {
    std::vector<Value> gone;
    for (const auto& [uid, record] : m_Records) {
      if (!stacks.Has(uid)) gone.push_back(uid);
    }
    for (const Value& uid : gone) m_Records.Destroy(uid);
  }
  clsItemData& item = m_Records.Store(Uid, std::make_unique<clsItemData>());
  item.OnCreate(Info);
  stacks.Set(Uid, &item);
  UserMgr().Hero()->SetItemList__Slient(stacks);
}

void Bag::Drop(const Value& Uid) {
  DeletNewItemUid(Uid);
  m_Newly.erase(Uid.Number());
  Stacks().Set(Uid, {});
}

void Bag::Tell() {
  if (clsUserData* const hero = UserMgr().Hero()) hero->SetItemList(Stacks());
}

void Bag::ClearData() {
  m_Records.Clear();
  m_New.clear();
  m_Newly.clear();
}

// ---- What is new

void Bag::InsertNewly(const clsItemData& item) {
  constexpr const char* kGear[] = {"防具", "神体道具", "饰品", "子弹"};
  const bool isFirstWeapon =
      item.GetCategory() == "武器" &&
      std::ranges::none_of(GetItemByItemType({"武器"_n}), [&](const Ref<clsItemData>& other) {
        return &*other != &item && other->GetSeries() == item.GetSeries();
      });
  const bool isGear = std::ranges::count(kGear, item.GetCategory()) > 0;
  if (isGear || isFirstWeapon) m_Newly.insert(item.GetUid());
}

bool Bag::ItemIsNewly(const clsItemData& item) const { return m_Newly.contains(item.GetUid()); }
void Bag::RemoveNewly(const clsItemData& item) { m_Newly.erase(item.GetUid()); }

// ---- Stacks

Table Bag::Stacks() const {
  const clsUserData* const hero = UserMgr().Hero();
  return hero ? hero->GetItemList() : Table();
}

template <class Fits>
Ref<clsItemData> Bag::First(const Fits& fits) const {
  for (const auto& [uid, stack] : Stacks()) {
    const Ref<clsItemData> item = stack.Object<clsItemData>();
    if (fits(*item)) return item;
  }
  return {};
}

template <class Fits>
Bag::Items Bag::Sorted(const Fits& fits) const {
  Items items;
  for (const auto& [uid, stack] : Stacks()) {
    const Ref<clsItemData> item = stack.Object<clsItemData>();
    if (item->GetItemCfg() && fits(*item)) items.push_back(item);
  }
  std::ranges::sort(items, {}, [](const Ref<clsItemData>& item) {
    return std::tuple(item->GetSortId(), -item->GetQuality(), item->GetUid());
  });
  return items;
}

Ref<clsItemData> Bag::Find(const Value& Uid) const { return Stacks()[Uid].Object<clsItemData>(); }

Ref<clsItemData> Bag::GetItemDataByUid(const Value& Uid) const { return m_Records.Find(Uid); }

Ref<clsItemData> Bag::GetItemDataById(const Value& ItemId) const {
  return First([&](const clsItemData& item) { return ItemId == item.GetItemId(); });
}

Bag::Items Bag::GetItemBySort(Name Sort) const {
  return Sorted([&](const clsItemData& item) { return item.GetSort() == Sort.Text(); });
}

Bag::Items Bag::GetItemByItemType(const std::vector<Name>& Categories) const {
  return Sorted([&](const clsItemData& item) {
    return std::ranges::count(Categories, item.GetCategory(), &Name::Text) > 0;
  });
}

Bag::Items Bag::GetItemByTypeByQuality(const std::vector<Name>& Categories,
                                       const std::vector<int>& Qualities) const {
  Items items = GetItemByItemType(Categories);
  std::erase_if(items, [&](const Ref<clsItemData>& item) {
    return item->IsWorn() || item->IsLocked() ||
           std::ranges::count(Qualities, item->GetQuality()) == 0;
  });
  return items;
}

// ---- Counts

template <class Fits>
double Bag::Sum(int ItemId, const Fits& fits) const {
  const clsUserData* const hero = UserMgr().Hero();
  if (const Name currency = objdata::CurrencyOf(ItemId); !currency.Empty()) {
    return hero ? hero->GetByName(currency).Number() : 0;
  }
  double amount = 0;
  for (const auto& [uid, stack] : Stacks()) {
    const Ref<clsItemData> item = stack.Object<clsItemData>();
    if (item->GetItemId() == ItemId && fits(*item)) amount += item->GetAmount();
  }
  return amount;
}

double Bag::GetItemAmountByItemId(int ItemId, const Filter& filter) const {
  return Sum(ItemId, [&](const clsItemData& item) {
    return !item.IsWorn() && !item.IsLocked() && (filter ? filter(item) : !item.HasGrown());
  });
}

double Bag::CountAtLevel(int ItemId, int Level) const {
  return GetItemAmountByItemId(ItemId, [Level](const clsItemData& item) {
    return IsSoulStone(item) ? HasLevel(item, Level) : !item.HasGrown();
  });
}

double Bag::CountOwned(int ItemId, int Level) const {
  return Sum(ItemId, [Level](const clsItemData& item) {
    return !IsSoulStone(item) || HasLevel(item, Level);
  });
}

bool Bag::IsHaveBoxToUse() const {
  const Value boxes = CONST()["OTHER_CONST"_n]["PACKAGE_SHOWRED_TYPE"_n];
  return static_cast<bool>(
      First([&](const clsItemData& item) { return table::has_value(boxes, item.GetSort()); }));
}

// ---- What the hero wears

Ref<clsItemData> Bag::GetCurWeaponByUser() const {
  return First([](const clsItemData& item) { return item.IsWorn() && item.GetGrid() == 1; });
}

Name Bag::GetCurWeaponAttributeByUser() const {
  const Ref<clsItemData> weapon = GetCurWeaponByUser();
  const ItemRow* const row = weapon ? weapon->GetItemCfg() : nullptr;
  return row ? row->Element : Name();
}

Bag::Items Bag::GetFurnishAccessoryItem() const {
  return Sorted(
      [](const clsItemData& item) { return item.IsWorn() && item.GetCategory() == "饰品"; });
}
