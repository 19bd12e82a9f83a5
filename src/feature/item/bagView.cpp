#include <algorithm>
#include <memory>

#include "combat/battle/frame/frames.h"
#include "core/text.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"

namespace {

// What the entries of its four tabs hold. Without a sort it is the whole category.
struct OldSort {
  int tab;
  const char *entry, *category, *sort;
};
constexpr OldSort kOldSorts[] = {
    {1, "战甲", "防具", ""},
    {1, "振幅晶体", "神机", ""},
    {1, "子弹", "子弹", ""},
    {1, "基因", "饰品", ""},
    {1, "时装", "时装", ""},
    {2, "宝箱", "消耗品", "宝箱"},
    {2, "强化", "子弹", "狗粮"},
    {2, "强化", "神机", "狗粮"},
    {2, "血技书", "消耗品", "血技技能书"},
    {2, "用品", "消耗品", "恢复类药品"},
    {2, "用品", "消耗品", "代金物"},
    {2, "其他", "消耗品", "商城消耗品"},
    {3, "神机进阶", "材料", "神机进阶"},
    {3, "子弹材料", "材料", "子弹"},
    {3, "强化材料", "材料", "神机强化"},
    {3, "强化材料", "材料", "战甲"},
    {3, "强化材料", "宝石", ""},
    {3, "强化材料", "防具", "神器强化"},
    {3, "强化材料", "防具", "守护强化"},
    {3, "其它材料", "材料", "其它"},
    {4, "经验", "佣兵道具", "佣兵进阶"},
    {4, "魂石", "碎片", "佣兵碎片"},
    {4, "进阶", "佣兵道具", "佣兵升级"},
    {4, "技能", "佣兵道具", "技能"},
};
constexpr int kOldTabs = 4, kCellsARow = 2;

struct Chosen {
  int tab = 1;
  std::string entry;  // empty = the whole tab
};

// Those of an entry by their quality, entry after entry.
Bag::Items ItemsOf(const Chosen& chosen) {
  Bag::Items items;
  std::size_t first = 0;
  std::string_view entry;
  for (const OldSort& rule : kOldSorts) {
    if (rule.tab != chosen.tab || (!chosen.entry.empty() && chosen.entry != rule.entry)) continue;
    if (std::exchange(entry, rule.entry) != rule.entry) first = items.size();
    for (const Ref<clsItemData>& item : bag().GetItemByItemType({rule.category})) {
      if (!*rule.sort || item->GetSort() == rule.sort) items.push_back(item);
    }
    std::ranges::stable_sort(items.begin() + first, items.end(), std::greater(),
                             &clsItemData::GetQuality);
  }
  return items;
}

Table EntriesOf(int tab) {
  Table entries = Table::List({Table{{"Name", "全部"}}});
  std::string_view last;
  for (const OldSort& rule : kOldSorts) {
    if (rule.tab != tab || std::exchange(last, rule.entry) == rule.entry) continue;
    entries.Push(Table{{"Name", rule.entry}});
  }
  return entries;
}

void ShowGrid(clsCompBaseUI& view, const Chosen& chosen) {
  const Bag::Items items = ItemsOf(chosen);
  Table rows;
  for (std::size_t first = 0; first < items.size(); first += kCellsARow) rows.Push(first);
  const auto select = [&view](const Ref<Node>& frame, const Value& Uid) {
    for (const auto& row : view.Rows("List1"_n)) {
      for (int i = 1; i <= kCellsARow; ++i) row->Show(Numbered("ChooseIcon", i), false);
    }
    frame->SetVisible(true);
    bag().DeletNewItemUid(Uid);
  };
  view.TurnList("List1"_n, text::Format("%d%s", {chosen.tab, chosen.entry}));
  view.FillList("List1"_n, "item/itemFrameRow", rows, [&](clsCompBaseUI& row, const Value& first) {
    for (int i = 1; i <= kCellsARow; ++i) {
      const std::size_t place = first.Int() + i - 1;
      const bool isFilled = place < items.size();
      row.Show(Numbered("Btn", i), isFilled);
      row.Show(Numbered("ChooseIcon", i), false);
      if (!isFilled) continue;
      const Value Uid = items[place]->GetUid();
      clsItemIcon icon(&row.Comp(Numbered("ItemPanel", i)),
                       {items[place]->GetItemId(), items[place]->GetAmount()});
      icon.ShowIcon();
      if (bag().IsCheckIsNewItem(Uid)) icon.CreateNewMarked();
      icon.OnTap([Uid] { itemFrames().Spend(Uid, ItemFrames::Batch::Use); });
      row.SetText(Numbered("NameLab", i), items[place]->GetName());
      row.OnClick(Numbered("Btn", i),
                  [select, Uid, frame = Ref<Node>(&row.Comp(Numbered("ChooseIcon", i)))] {
                    select(frame, Uid);
                  });
    }
  });
}

void OnTouch(clsCompBaseUI& view, const std::shared_ptr<Chosen>& chosen, int tab) {
  *chosen = {tab};
  for (int i = 1; i <= kOldTabs; ++i) {
    view.Comp<Button>(Numbered("CheckBtn", i)).SetEnabled(i != tab);
    view.Comp<CheckButton>(Numbered("CheckBtn", i)).SetCheck(i == tab);
  }
  view.SetText("BtnLab1"_n, "全部");
  view.Show("Node1"_n, false);
  const Table entries = EntriesOf(tab);
  view.Show("Btn1"_n, entries.Count() > 1);
  view.FillList("Sorts"_n, "item/itemSortRow", entries,
                [=, &view](const clsCompBaseUI& row, const Value& entry) {
                  const std::string name(entry["Name"_n].Text());
                  row.OnClick("Btn"_n, [=, &view] {
                    chosen->entry = name == "全部" ? "" : name;
                    view.SetText("BtnLab1"_n, name);
                    view.Show("Node1"_n, false);
                    ShowGrid(view, *chosen);
                  });
                });
}

}  // namespace

// An older form of the bag, with wide rows and sorts of its own, to which no button leads.
void AddBagView(Client&) {
  uiMgr().Offer("BagView"_n, "item/itemFrameUI", [](clsCompBaseUI& view, const Args&) {
    const auto chosen = std::make_shared<Chosen>();
    view.OnClick("Btn1"_n, [&view] { view.Show("Node1"_n, !view.Comp("Node1"_n).IsVisible()); });
    for (int tab = 1; tab <= kOldTabs; ++tab) {
      view.OnClick(Numbered("CheckBtn", tab), [=, &view] {
        OnTouch(view, chosen, tab);
        ShowGrid(view, *chosen);
      });
    }
    OnTouch(view, chosen, 1);
    view.FollowByFrame({"c_item_del"_n, "c_item_amount"_n, "c_item_new"_n}, [=, &view] {
      itemFrames().HideItemUseView();
      ShowGrid(view, *chosen);
    });
  });
}
