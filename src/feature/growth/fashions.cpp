#include "feature/growth/fashions.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "base/row/neededRows.h"
#include "base/row/rowReader.h"
#include "base/setting.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "feature/growth/companionBadges.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/fashionRows.h"
#include "feature/growth/figure.h"
#include "feature/growth/stepView.h"
#include "feature/item/compoundRow.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "host/gui/buttons.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/mercenaryData.h"
#include "record/mercenaryMgr.h"
#include "record/userMgr.h"
#include "screen/widget/compBaseUI.h"

const RowTable<FashionClothRow> FashionClothRow::kTable("setting/fashion_house_cfg");
const NeededRows kNeededCloth{&FashionClothRow::kTable};

void FashionClothRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Price);
  in.CheckWithin({"Price"}, 1);
}

namespace {

const Value& FashionsOf(int companion) {
  return ALLSETTING("FASHION_CFG"_n)["角色时装列表"_n][companion]["FashionList"_n];
}

// One that nobody wears; none if there is none.
Ref<clsItemData> FreeFashion(int ItemId) {
  for (const Ref<clsItemData>& item : bag().GetItemBySort("时装"_n)) {
    if (item->GetItemId() == ItemId && !item->IsWorn()) return item;
  }
  return {};
}

// The shape of a fashion has the number of its item.
Table Wearing(int fashion) { return Table::List({Table{{"key", "fashion"}, {"value", fashion}}}); }

void ShowCloth(clsCompBaseUI& frame, int companion, int fashion) {
  ShowFigure(frame, companion, Wearing(fashion));
  const ItemRow& item = ItemRow::kTable.At(fashion);
  frame.FillTexts(Table{{"Name", item.name}, {"Desc", item.Desc}});
  Node& icon = frame.Comp("Icon"_n);
  icon.RemoveAllChild();
  clsItemIcon(&icon, Reward(fashion, 1)).ShowIcon();
  ShowStep(frame, {.price = CompoundRow::kTable.At(fashion).Materials},
           Asks("s_item_compound"_n, {fashion}));
}

}  // namespace

bool CanWearFashion(int companion, int ItemId) {
  return table::has_value(FashionsOf(companion), ItemId);
}

bool CanMakeFashion(const clsMercenaryData& companion) {
  if (!Fights(companion)) return false;
  for (const auto& [place, id] : FashionsOf(companion.GetId())) {
    if (!bag().Has(id) && CanRaise({.price = CompoundRow::kTable.At(id).Materials})) return true;
  }
  return false;
}

bool HasNewFashion(const clsMercenaryData& companion) {
  return static_cast<bool>(MercenaryMgr().GetNewFashions()[companion.GetId()]);
}

Ref<clsComp2D> TellNewFashion(int companion, int fashion, int owned, int best) {
  clsCompBaseUI& frame = itemFrames().ShowOwn("companion/newFashion");
  frame.FillTexts(Table{{"Owner", NameOfCompanion(companion)},
                        {"Name", ItemRow::kTable.At(fashion).name},
                        {"Owned", owned},
                        {"All", FashionsOf(companion).AsTable().Count()},
                        {"Best", ItemRow::kTable.At(best).name}});
  clsItemIcon(&frame.Comp("Icon"_n), Reward(fashion, 1)).ShowIcon();
  const Ref<clsItemData> free = FreeFashion(fashion);
  frame.Comp<Button>("WearBtn"_n).SetEnabled(static_cast<bool>(free));
  if (!free) return &frame;
  frame.OnClick("WearBtn"_n, [companion, uid = free->GetUid()] {
    itemFrames().HideOwn();
    Asks("s_fashion_oper"_n, {uid, companion, 1})();
  });
  return &frame;
}

namespace {

// First what he wears, then what lies ready, and what can be made.
std::vector<int> Wardrobe(const clsMercenaryData& companion, const Ref<clsItemData>& worn) {
  const auto placeOf = [&](int id) {
    if (worn && worn->GetItemId() == id) return 0;
    if (FreeFashion(id)) return 1;
    return CanRaise({.price = CompoundRow::kTable.At(id).Materials}) ? 2 : 3;
  };
  std::vector<std::pair<int, int>> placed;
  for (const auto& [place, id] : FashionsOf(companion.GetId())) {
    placed.emplace_back(placeOf(id.Int()), id.Int());
  }
  std::ranges::stable_sort(placed, {}, &std::pair<int, int>::first);
  std::vector<int> fashions;
  for (const auto& [place, id] : placed) fashions.push_back(id);
  return fashions;
}

}  // namespace

void ShowFashions(clsCompBaseUI& page, clsMercenaryData& companion, OpenedItem& opened) {
  const Ref<clsItemData> worn = bag().Find(companion.GetFashion());
  Table records;
  for (const int id : Wardrobe(companion, worn)) {
    const ItemRow& item = ItemRow::kTable.At(id);
    const Reward& cloth = CompoundRow::kTable.At(id).Materials.front();
    const bool isWorn = worn && worn->GetItemId() == id;
    records.Push(Table{
        {"Id", id},
        {"Name", item.name},
        {"State", isWorn ? "穿戴中"
                  : FreeFashion(id)
                      ? "已拥有"
                      : text::Format("%s %d/%d", {cloth.item->name,
                                                  bag().GetItemAmountByItemId(cloth.item.Int()),
                                                  cloth.Amount})}});
  }
  const bool isTried = opened.first == companion.GetId() && opened.second;
  ShowFigure(page, companion.GetId(), isTried ? Wearing(opened.second) : companion.GetAttach());
  bool isOpen = false;
  page.FillList("List"_n, "companion/fashion", records, [&](clsCompBaseUI& row, const Value& one) {
    const int id = one["Id"_n].Int(), owner = companion.GetId();
    clsItemIcon icon(&row.Comp("Icon"_n), Reward(id, 1));
    icon.ShowIcon();
    row.Comp<CheckButton>("Btn"_n).SetCheck(isTried && opened.second == id);
    row.OnClick("Btn"_n, [&page, &opened, owner, id] {
      opened = {owner, id};
      ShowFashions(page, *UserMgr().Hero()->FindMercenary(owner), opened);
    });
    const bool isWorn = worn && worn->GetItemId() == id;
    const Ref<clsItemData> free = FreeFashion(id);
    row.Show("TakeOffBtn"_n, isWorn);
    row.Show("WearBtn"_n, !isWorn && free);
    row.Show("MakeBtn"_n, !isWorn && !free);
    const auto dress = [&](Name button, double uid, int isOn) {
      row.OnClick(button, [&opened, ask = Asks("s_fashion_oper"_n, {uid, owner, isOn})] {
        opened = {};  // he stands there as he is
        ask();
      });
    };
    if (isWorn) {
      dress("TakeOffBtn"_n, worn->GetUid(), 0);
    } else if (free) {
      dress("WearBtn"_n, free->GetUid(), 1);
    }
    const auto open = [&page, &opened, owner, id] {
      opened = {owner, id};
      ShowCloth(page.SetPart("Frame"_n, "companion/cloth"), owner, id);
    };
    row.OnClick("MakeBtn"_n, open);
    if (isWorn || free || !page.Part("Frame"_n) || opened != OpenedItem(owner, id)) return;
    isOpen = true;
    open();
  });
  if (!isOpen) page.EndPart("Frame"_n);
}
