#include <algorithm>
#include <memory>
#include <vector>

#include "base/const.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "combat/battle/frame/frames.h"
#include "combat/battle/hud/hudWidgets.h"
#include "core/tableTools.h"
#include "feature/activity/schedule.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "host/gui/list.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/messageMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/fontStyle.h"
#include "screen/widget/resMgr.h"

namespace {

constexpr int kTabs = 6, kColumns = 5, kFirstRows = 5;

// What the items of a sort are for: the button of the details does that.
struct Purpose {
  const char* sort;
  const char* view;  // where they are spent; none = they are used here
  int page = 0;
};
constexpr Purpose kPurposes[] = {
    {"回复类", nullptr},
    {"物品宝箱", nullptr},
    {"时限宝箱", nullptr},
    {"师门轮奖励宝箱", nullptr},
    {"随机符文", nullptr},
    {"伙伴碎片", "MercenarynewView"},
    {"装备", "MercenarynewView"},
    {"卷轴", "MercenarynewView"},
    {"佣兵属性", "MercenarynewView"},
    {"佣兵升级", "MercenarynewView"},
    {"雕纹碎片", "MercenarynewView", 2},
    {"时装碎片", "FashionRoomView"},
    {"武器强化道具", "WeaponnewView"},
    {"红色", "WeaponnewView", 3},
    {"黄色", "WeaponnewView", 3},
    {"蓝色", "WeaponnewView", 3},
    {"金色", "WeaponnewView", 3},
    {"符文经验道具", "WeaponnewView", 3},
};

Table SortsOf(int tab) {
  constexpr const char* kLists[kTabs] = {nullptr,           "MER_TYPE_LIST",
                                         "RUNE_TYPE_LIST",  "CONSUME_TYPE_LIST",
                                         "ARMOR_TYPE_LIST", "GODBODY_TYPE_LIST"};
  if (tab == 1) return Table::List({"全部"});
  return CONST()["ITEM_CONST"_n][kLists[tab - 1]].AsTable();
}

class clsItemView : public clsCompBaseUI {
  GAME_CLASS(clsItemView, clsCompBaseUI)

 public:
  void OnCreate(const Args& params) override;
  void OnShow(const Args& params) override { OnTouch(std::clamp(params[0].Int(1), 1, kTabs)); }
  void OnDestroy() override;

 private:
  struct Cell {
    double Uid = 0;  // 0 = empty
    Ref<Node> choice;
    clsItemIcon icon;
    bool isTop = false;
  };

  void OnTouch(int tab);
  void InitSortBtn();
  void ChangeSort(int entry);
  void UpdateItem();
  void AddRow();
  void AddCell(const Ref<Node>& row, int column);
  void ClickIcon(std::size_t place);
  void ShowInfo(const Ref<clsItemData>& item);
  void SetAction(const ItemRow& row, const clsItemData& item);
  void SetActionOfEmblems(const Value& Uid);

  int m_ChooseType = 1, m_ChooseSort = 1;
  Table m_ChooseList;
  Bag::Items m_ItemList;
  std::vector<Cell> m_Cells;
  std::unique_ptr<clsCompBaseUI> m_Info;
};

void clsItemView::OnCreate(const Args& /*params*/) {
  clsCompBaseUI::OnCreate("item/itemView", true);
  OnClick("Btn1"_n, [this] { Show("Node1"_n, !Comp("Node1"_n).IsVisible()); });
  for (int tab = 1; tab <= kTabs; ++tab) {
    OnClick(Numbered("CheckBtn", tab), [this, tab] { OnTouch(tab); });
  }
  // A box with ten items is eleven messages, and a rebuild may end the very cell that was touched.
  UserHub().AddEvent(this,
                     {"c_item_del"_n, "c_item_amount"_n, "c_item_new"_n, "c_bullet_oper"_n,
                      "c_weapon_replace_rabbet"_n},
                     [this](const Raised&) {
                       itemFrames().HideItemUseView();
                       if (HasTimer("Update")) return;
                       CreateTimer("Update", 0, false, [this] { UpdateItem(); });
                     });
}

void clsItemView::OnDestroy() {
  UserHub().RemoveEvent(this);
  itemFrames().HideItemUseView();
  if (m_Info) Destroy(m_Info);
  m_Cells.clear();
  m_ItemList.clear();
  clsCompBaseUI::OnDestroy();
}

// ---- Tabs and sorts

void clsItemView::OnTouch(int tab) {
  m_ChooseType = tab;
  for (int i = 1; i <= kTabs; ++i) {
    CheckButton& button = Comp<CheckButton>(Numbered("CheckBtn", i));
    button.SetEnabled(i != tab);
    button.SetCheck(i == tab);
    SetFontStyle(&Comp<Label>(Numbered("CheckLab", i)), i == tab ? "t1"_n : "t7"_n);
  }
  m_ChooseList = SortsOf(tab);
  InitSortBtn();
  ChangeSort(1);
}

void clsItemView::InitSortBtn() {
  constexpr double kWidth = 220, kEntry = 48, kEdge = 7;
  const Ref<Node> holder = &Comp("Node1"_n);
  holder->RemoveAllChild();
  const double count = static_cast<double>(m_ChooseList.Count());
  Show("Btn1"_n, count > 1);
  const Size size{kWidth, 2 * kEdge + count * (kEntry + 1) - 1};
  overhead::AddBoard(holder, "通用新_底三_1_1"_n, size)->SetPosition(0, size.h / 2);
  double h = kEdge;
  for (const auto& [place, name] : m_ChooseList) {
    const Hold<Button> button = resMgr().CreateButton("全透明按钮不缩小"_n, true);
    button->SetSize(kWidth, kEntry);
    button->SetPosition(0, h + kEntry / 2);
    button->On(UiEvent::OnLButtonUp, [this, entry = place.Int()] { ChangeSort(entry); });
    holder->AddChild(button);
    overhead::AddBoard(button, "通用新_底三_1_4"_n, {200, kEntry});
    overhead::CreateLabel(button, {.fontSize = 20, .box = {kWidth, 20}}, name.Text());
    h += kEntry;
    if (place == count) break;
    overhead::AddBoard(holder, "通用新_分割线2"_n, {204, 1})->SetPosition(0, h + 0.5);
    h += 1;
  }
}

void clsItemView::ChangeSort(int entry) {
  m_ChooseSort = entry;
  SetText("BtnLab1"_n, m_ChooseList[entry].Text());
  int place = 0;
  for (const Ref<Node>& child : Comp("Node1"_n).Children()) {
    const Ref<Button> button = child->As<Button>();
    if (!button) continue;
    const std::vector<Ref<Node>> parts = button->Children();
    const bool isChosen = ++place == entry;
    parts[0]->SetVisible(isChosen);
    SetFontStyle(parts[1]->As<Label>(), isChosen ? "m5"_n : "m12"_n);
  }
  Show("Node1"_n, false);
  UpdateItem();
}

// ---- The grid

void clsItemView::UpdateItem() {
  Comp<List>("List1"_n).RemoveAllItems();
  m_Cells.clear();
  m_ItemList.clear();
  const Value& all = CONST()["ITEM_CONST"_n]["ALL_TYPE_LIST"_n];
  // All else that is worn shows elsewhere.
  const Ref<clsItemData> inHand = bag().GetCurWeaponByUser();
  for (const auto& [place, sort] : m_ChooseType == 1 ? all : Value(m_ChooseList)) {
    if (m_ChooseType != 1 && (m_ChooseSort == 1 ? place == 1 : place != m_ChooseSort)) continue;
    for (const Ref<clsItemData>& item : bag().GetItemBySort(sort.AsName())) {
      if (!item->IsWorn() || item == inHand) m_ItemList.push_back(item);
    }
  }
  std::ranges::stable_partition(m_ItemList, [](const Ref<clsItemData>& item) {
    const ItemRow* const row = item->GetItemCfg();
    return row && row->IsTop;
  });
  for (int i = 0; i < kFirstRows; ++i) AddRow();
  Show("NoImfoNode"_n, m_ItemList.empty());
  if (m_Info) Destroy(m_Info);
  if (!m_ItemList.empty()) ClickIcon(0);
}

// The last row brings the next one, as soon as the player has scrolled to it.
void clsItemView::AddRow() {
  constexpr double kWidth = 536, kHeight = 104;
  const Hold<Node> row = resMgr().CreatePanel();
  row->SetSize(kWidth, kHeight);
  Comp<List>("List1"_n).AddItem(row);
  for (int column = 0; column < kColumns; ++column) AddCell(row, column);
  if (m_Cells.size() < kFirstRows * kColumns) return;
  row->On(UiEvent::OnShown, [this] {
    if (m_ItemList.size() > m_Cells.size()) AddRow();
  });
}

void clsItemView::AddCell(const Ref<Node>& row, int column) {
  constexpr double kSide = 104;
  const std::size_t place = m_Cells.size();
  Cell& cell = m_Cells.emplace_back();
  const Ref<Node> panel = overhead::AddPanel(row, {kSide * (column + 0.5), kSide / 2});
  AddSprite(panel, "背包_空格"_n);
  const Ref<clsItemData> item = place < m_ItemList.size() ? m_ItemList[place] : nullptr;
  const ItemRow* const cfg = item ? item->GetItemCfg() : nullptr;
  if (!cfg) return;
  cell.Uid = item->GetUid();
  cell.isTop = cfg->IsTop;
  cell.icon = clsItemIcon(panel, {cfg->id, item->GetAmount(), item->GetLevel()});
  cell.icon.ShowIcon();
  cell.icon.UpdateItemNum4();
  if (table::has_value(CONST()["OTHER_CONST"_n]["PACKAGE_SHOWRED_TYPE"_n], cfg->Sort)) {
    cell.icon.ShowRedDot();
  }
  if (cell.isTop || bag().IsCheckIsNewItem(cell.Uid)) cell.icon.CreateNewMarked();
  cell.choice = AddSprite(panel, "背包_选中"_n);
  cell.choice->SetVisible(false);
  cell.icon.OnTap([this, place] { ClickIcon(place); });
}

void clsItemView::ClickIcon(std::size_t place) {
  for (std::size_t i = 0; i < m_Cells.size(); ++i) {
    m_Cells[i].choice->SetVisible(i == place);
    m_Cells[i].icon.IsChoseItem(i == place);
  }
  Cell& cell = m_Cells[place];
  bag().DeletNewItemUid(cell.Uid);
  if (!cell.isTop) cell.icon.DeleteMarked();
  ShowInfo(m_ItemList[place]);
}

// ---- The details

void clsItemView::ShowInfo(const Ref<clsItemData>& item) {
  const ItemRow& row = *item->GetItemCfg();
  const Value Uid = item->GetUid();
  if (m_Info) Destroy(m_Info);
  m_Info = std::make_unique<clsCompBaseUI>();
  m_Info->OnCreate("item/itemInfoUI", false, true);
  m_Info->JoinIn(&Comp("SonPanel"_n));
  clsItemIcon(&m_Info->Comp("ItemIcon"_n), {row.id, item->GetAmount(), item->GetLevel()})
      .ShowIcon();
  m_Info->SetText("Lab1"_n, row.name);
  SetFontStyle(&m_Info->Comp<Label>("Lab1"_n), Const().StrColorType[row.Quality].AsName());
  m_Info->SetText("SortLab"_n,
                  row.SubclassDescription.empty() ? row.Sort.Text() : row.SubclassDescription);
  const ItemFrames::Act* const act = itemFrames().acts.Find(row.Sort);
  m_Info->SetText("StrLab"_n, act && act->describe ? act->describe(*item) : row.Desc);
  m_Info->Show("Btn1"_n, !row.Shed.empty());
  m_Info->OnClick("Btn1"_n, [id = row.id, Level = item->GetLevel()] {
    itemFrames().ShowShedFrame({id, Level});
  });
  const bool isSold = row.SellPrice > 0 && !item->IsWorn();
  if (!isSold) m_Info->Comp("Btn1"_n).SetPosition(0, m_Info->Comp("Btn1"_n).GetPosition().y);
  m_Info->Show("SellBtn"_n, isSold);
  m_Info->OnClick("SellBtn"_n, [Uid] { itemFrames().Spend(Uid, ItemFrames::Batch::Sell); });
  SetAction(row, *item);
}

// Exchanged while there is a window for that; else it brings a little by itself.
void clsItemView::SetActionOfEmblems(const Value& Uid) {
  const bool isExchanged = schedule().IsCheckActivityStatusById(Schedule::kEmblems);
  Button& button = m_Info->Comp<Button>("Btn3"_n);
  button.SetVisible(true);
  button.Caption()->SetText(isExchanged ? "前往" : "使用");
  button.On(UiEvent::OnLButtonUp, [=] {
    if (isExchanged) return uiMgr().Show("WelfareView"_n, {"微章兑换"});
    itemFrames().Spend(Uid, ItemFrames::Batch::Use);
    MessageMgr().ShowMessage("用于兑换物品，或者使用获得奖励", clsMessageMgr::kToast);
  });
}

void clsItemView::SetAction(const ItemRow& row, const clsItemData& item) {
  constexpr int kEmblem = 54100;
  const Value Uid = item.GetUid();
  if (row.id == kEmblem) return SetActionOfEmblems(Uid);
  const Purpose* const purpose = std::ranges::find(kPurposes, row.Sort.Text(), &Purpose::sort);
  Button& button = m_Info->Comp<Button>("Btn3"_n);
  if (const ItemFrames::Act* const act = itemFrames().acts.Find(row.Sort)) {
    button.SetVisible(!item.IsWorn());
    button.Caption()->SetText(act->text);
    return m_Info->OnClick("Btn3"_n, [act, Uid] { act->run(Uid); });
  }
  const bool isKnown = purpose != std::end(kPurposes);
  const bool isUsed = isKnown && !purpose->view;
  button.SetVisible(isUsed || (isKnown && uiMgr().IsOffered(purpose->view)));
  button.Caption()->SetText(isUsed ? "使用" : "前往");
  button.On(UiEvent::OnLButtonUp, [=, &row] {
    if (!isUsed) return uiMgr().Show(purpose->view, {Value(), purpose->page});
    const auto use = [Uid] { itemFrames().Spend(Uid, ItemFrames::Batch::Use); };
    if (!row.IsPreviewed()) return use();
    itemFrames().ShowBoxView(GetRewardListByBonusId(row.Box.Key()), use);
  });
}

}  // namespace

// The hero's bag. It may be given the number of the tab to open on.
void AddItemView(Client&) { uiMgr().Offer<clsItemView>("ItemView"_n); }
