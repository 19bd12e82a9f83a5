#include "feature/growth/companionWindow.h"

#include <algorithm>

#include "combat/battle/hud/fighterPanels.h"
#include "feature/growth/companionRows.h"
#include "feature/item/itemIcon.h"
#include "host/gui/buttons.h"
#include "record/item/bag.h"
#include "record/sheetRows.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"

namespace {

// All that can change what stands on a page. Several come at once.
const std::vector<Name> kNews{"c_mercenary_attr_change"_n,
                              "c_mercenary_info"_n,
                              "c_add_mercenary_ver"_n,
                              "c_mercenary_counters"_n,
                              "c_item_list"_n,
                              "c_item_new"_n,
                              "c_item_amount"_n,
                              "c_item_del"_n,
                              "c_hero_change_int"_n,
                              "c_mercenary_wield_equip"_n,
                              "c_mercenary_ranklv_up"_n,
                              "c_rune_oper"_n};

clsMercenaryData* Joined(int id) {
  return UserMgr().Hero() ? UserMgr().Hero()->FindMercenary(id).Get() : nullptr;
}

// The captain first, then the others of the line-up, then by power; strangers in the order of their
// sheet.
std::vector<int> Everybody(bool withStrangers) {
  std::vector<int> joined, strangers;
  for (const MercenarySheetRow& row : MercenarySheetRow::kTable) {
    (Joined(row.id) ? joined : strangers).push_back(row.id);
  }
  std::ranges::stable_sort(joined, std::greater(), [](int id) {
    const clsMercenaryData& companion = *Joined(id);
    return std::tuple(UserMgr().Hero()->GetUseMid() == id, companion.GetFight() == 1,
                      companion.GetFighting());
  });
  if (withStrangers) joined.insert(joined.end(), strangers.begin(), strangers.end());
  return joined;
}

class CompanionView : public clsCompBaseUI {
 public:
  CompanionView(std::string title, const CompanionWindow& window)
      : m_Title(std::move(title)), m_Window(window) {}

  void OnCreate(const Args& params) override {
    clsCompBaseUI::OnCreate("companion/view", true);
    SetText("Title"_n, m_Title);
    Choose(params);
    // Several of them come at once, and a rebuild may end the very button that was pressed.
    Follow(kNews, [this] {
      if (!HasTimer("Update")) CreateTimer("Update", 0, false, [this] { Update(); });
    });
    Update();
  }

  void OnTabTouch(const Args& params) override {
    Choose(params);
    Update();
  }

 private:
  void Choose(const Args& params) {
    m_Chosen = params[0].Int();
    m_Page = std::clamp<int>(params[1].Int(1), 1, m_Window.pages.size()) - 1;
  }

  void Update() {
    const std::vector<int> everybody = Everybody(!m_Window.strangersLayout.empty());
    if (everybody.empty()) return;
    if (std::ranges::count(everybody, m_Chosen) == 0) m_Chosen = everybody.front();
    ListCompanions(everybody);
    clsMercenaryData* const companion = Joined(m_Chosen);
    ListTabs(companion);
    if (!companion) {
      return m_Window.showStranger(SetPart("Page"_n, m_Window.strangersLayout), m_Chosen);
    }
    const CompanionWindow::Page& page = m_Window.pages.at(m_Page);
    page.show(SetPart("Page"_n, page.layout), *companion);
  }

  void ListCompanions(const std::vector<int>& everybody) {
    Table records;
    for (const int id : everybody) {
      const clsMercenaryData* const companion = Joined(id);
      records.Push(Table{{"Id", id},
                         {"Name", NameOfCompanion(id)},
                         {"State", companion ? "Lv." + std::to_string(companion->GetMLevel())
                                             : std::to_string(static_cast<int>(
                                                   bag().GetItemAmountByItemId(FragmentOf(id)))) +
                                                   "碎片"}});
    }
    FillList("List"_n, "companion/row", records, [this](clsCompBaseUI& row, const Value& record) {
      const int id = record["Id"_n].Int();
      const Hold<Sprite> portrait = resMgr().CreateSprite(PortraitOf(id));
      if (!Joined(id)) portrait->SetDrawFlag(DrawFlag::Grey);
      row.Comp("Icon"_n).AddChild(portrait);
      row.Comp<CheckButton>("Btn"_n).SetCheck(id == m_Chosen);
      row.OnClick("Btn"_n, [this, id] {
        m_Chosen = id;
        Update();
      });
    });
  }

  void ListTabs(bool isJoined) {
    Table tabs;
    if (isJoined) {
      for (const CompanionWindow::Page& page : m_Window.pages) tabs.Push(Table{{"Name", page.tab}});
    }
    FillList("Tabs"_n, "companion/tab", tabs);
    for (int i = 0; i < static_cast<int>(tabs.Count()); ++i) {
      const clsCompBaseUI& tab = *Rows("Tabs"_n)[i];
      tab.Comp<CheckButton>("Btn"_n).SetCheck(i == m_Page);
      tab.OnClick("Btn"_n, [this, i] {
        m_Page = i;
        Update();
      });
    }
  }

  const std::string m_Title;
  const CompanionWindow m_Window;
  int m_Chosen = 0, m_Page = 0;
};

}  // namespace

void OfferCompanionWindow(Name key, const std::string& title, const CompanionWindow& window) {
  uiMgr().Offer(key, [=] { return std::make_unique<CompanionView>(title, window); });
}

void ShowStep(const clsCompBaseUI& page, const GrowthStep& step, Closure<void()> raise) {
  constexpr double kApart = 96, kScale = 0.75;
  Node& price = page.Comp("Price"_n);
  price.RemoveAllChild();
  bool isPaid = true;
  double x = -kApart * (static_cast<double>(step.price.size()) - 1) / 2;
  for (const Reward& part : step.price) {
    clsItemIcon icon(&price, part);
    icon.Root()->SetPosition(x, 0);
    icon.Root()->SetScale(kScale);
    icon.ShowIcon1(part.Amount);
    icon.CraateShedFrame(part.Amount);
    isPaid = isPaid && bag().GetItemAmountByItemId(part.item.Int()) >= part.Amount;
    x += kApart;
  }
  page.SetText("BarrierLab"_n, step.barrier);
  page.Comp<Button>("RaiseBtn"_n).SetEnabled(isPaid && step.barrier.empty());
  page.OnClick("RaiseBtn"_n, std::move(raise));
}
