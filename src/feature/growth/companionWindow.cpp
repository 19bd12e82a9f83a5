#include "feature/growth/companionWindow.h"

#include <algorithm>

#include "base/client.h"
#include "combat/battle/hud/fighterPanels.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/growth/companionBadges.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/figure.h"
#include "host/gui/buttons.h"
#include "host/gui/list.h"
#include "record/item/bag.h"
#include "record/mercenaryMgr.h"
#include "record/sheetRows.h"
#include "record/userMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"

namespace {

// All that can change what stands on a page.
const std::vector<Name> kNews{"c_mercenary_attr_change"_n,
                              "c_mercenary_info"_n,
                              "c_add_mercenary_ver"_n,
                              "c_mercenary_counters"_n,
                              "c_mercenary_counters_group_del"_n,
                              "c_item_list"_n,
                              "c_item_new"_n,
                              "c_item_amount"_n,
                              "c_item_del"_n,
                              "c_hero_change_int"_n,
                              "c_mercenary_wield_equip"_n,
                              "c_mercenary_ranklv_up"_n,
                              "c_get_mercenary_comment"_n,
                              "c_mercenary_magic_open"_n,
                              "c_mercenary_magic_up"_n,
                              "c_skill"_n,
                              "c_gift"_n,
                              "c_rune_oper"_n,
                              "c_fashion_oper"_n};

double FragmentsOf(int companion) { return bag().GetItemAmountByItemId(FragmentOf(companion)); }

// The captain first, then the others of the line-up, then by power. Of the strangers those come
// first who are the nearest to joining.
std::vector<int> Everybody(bool withStrangers) {
  std::vector<int> joined, strangers;
  for (const MercenarySheetRow& row : MercenarySheetRow::kTable) {
    (OwnCompanion(row.id) ? joined : strangers).push_back(row.id);
  }
  std::ranges::stable_sort(joined, std::greater(), [](int id) {
    const clsMercenaryData& companion = *OwnCompanion(id);
    return std::tuple(UserMgr().Hero()->GetUseMid() == id, companion.GetFight() == 1,
                      companion.GetFighting());
  });
  std::ranges::stable_sort(strangers, std::greater(),
                           [](int id) { return std::pair(CanJoin(id), FragmentsOf(id)); });
  if (withStrangers) joined.insert(joined.end(), strangers.begin(), strangers.end());
  return joined;
}

bool IsOpen(const CompanionWindow::Page& page) {
  return page.feature.empty() || Client::Current().Get<FuncOpenService>().IsFuncOpen(page.feature);
}

// On a row or a tab, if something waits there.
void ShowBadge(const clsCompBaseUI& row, const std::vector<int>& badges, int companion) {
  for (const int badge : badges) {
    if (RedDotMgr().InsHandle("Companions"_n, {&row.Comp("Btn"_n)}, badge, {companion})) return;
  }
}

class CompanionView : public clsCompBaseUI {
 public:
  CompanionView(std::string title, const CompanionWindow& window)
      : m_Title(std::move(title)), m_Window(window) {
    for (const CompanionWindow::Page& page : m_Window.pages) {
      m_Badges.insert(m_Badges.end(), page.badges.begin(), page.badges.end());
    }
  }

  void OnCreate(const Args& params) override {
    clsCompBaseUI::OnCreate("companion/view", true);
    SetText("Title"_n, m_Title);
    Choose(params);
    FollowByFrame(kNews, [this] { Update(); });
  }

  void OnTabTouch(const Args& params) override {
    Choose(params);
    Update();
  }

  Ref<Node> ButtonOf(int companion) {
    constexpr double kRowHeight = 84, kRowsAbove = 3;
    const std::size_t place = std::ranges::find(m_Everybody, companion) - m_Everybody.begin();
    if (place == m_Everybody.size()) return nullptr;
    List& list = Comp<List>("List"_n);
    list.Scroll(list.MaxScroll());  // to the start
    list.Scroll(kRowHeight * (kRowsAbove - static_cast<double>(place)));
    return &Rows("List"_n)[place]->Comp("Btn"_n);
  }

 private:
  void Choose(const Args& params) {
    m_Chosen = params[0].Int();
    m_Page = std::clamp<int>(params[1].Int(1), 1, m_Window.pages.size()) - 1;
  }

  void Update() {
    m_Everybody = Everybody(!m_Window.strangersLayout.empty());
    if (m_Everybody.empty()) return;
    if (std::ranges::count(m_Everybody, m_Chosen) == 0) m_Chosen = m_Everybody.front();
    if (!IsOpen(m_Window.pages.at(m_Page))) m_Page = 0;
    const Ref<clsMercenaryData> companion = OwnCompanion(m_Chosen);
    if (companion && m_Window.pages.at(m_Page).look) m_Window.pages.at(m_Page).look(m_Chosen);
    ListCompanions();
    ListTabs(static_cast<bool>(companion));
    if (!companion) {
      return m_Window.showStranger(SetPart("Page"_n, m_Window.strangersLayout), m_Chosen);
    }
    const CompanionWindow::Page& page = m_Window.pages.at(m_Page);
    page.show(SetPart("Page"_n, page.layout), *companion);
  }

  void ListCompanions() {
    Table records;
    for (const int id : m_Everybody) {
      const Ref<clsMercenaryData> companion = OwnCompanion(id);
      records.Push(Table{{"Id", id},
                         {"Name", NameOfCompanion(id)},
                         {"State", companion ? "Lv." + std::to_string(companion->GetMLevel())
                                             : text::Format("%d碎片", {FragmentsOf(id)})}});
    }
    FillList("List"_n, "companion/row", records, [this](clsCompBaseUI& row, const Value& record) {
      const int id = record["Id"_n].Int();
      const Hold<Sprite> portrait = resMgr().CreateSprite(PortraitOf(id));
      if (!OwnCompanion(id)) portrait->SetAlpha(kStranger);
      row.Comp("Icon"_n).AddChild(portrait);
      row.Comp<CheckButton>("Btn"_n).SetCheck(id == m_Chosen);
      ShowBadge(row, OwnCompanion(id) ? m_Badges : m_Window.strangersBadges, id);
      row.OnClick("Btn"_n, [this, id] {
        m_Chosen = id;
        Update();
      });
    });
  }

  void ListTabs(bool isJoined) {
    Table tabs;
    for (int i = 0; isJoined && i < static_cast<int>(m_Window.pages.size()); ++i) {
      const CompanionWindow::Page& page = m_Window.pages[i];
      if (IsOpen(page)) tabs.Push(Table{{"Name", page.tab}, {"Page", i}});
    }
    FillList("Tabs"_n, "companion/tab", tabs, [this](clsCompBaseUI& tab, const Value& record) {
      const int page = record["Page"_n].Int();
      tab.Comp<CheckButton>("Btn"_n).SetCheck(page == m_Page);
      ShowBadge(tab, m_Window.pages[page].badges, m_Chosen);
      tab.OnClick("Btn"_n, [this, page] {
        m_Page = page;
        Update();
      });
    });
  }

  const std::string m_Title;
  const CompanionWindow m_Window;
  std::vector<int> m_Badges;  // of all pages
  std::vector<int> m_Everybody;
  int m_Chosen = 0, m_Page = 0;
};

}  // namespace

void OfferCompanionWindow(Name key, const std::string& title, const CompanionWindow& window) {
  uiMgr().Offer(key, [=] { return std::make_unique<CompanionView>(title, window); });
}

Ref<Node> ButtonOfCompanion(int companion) {
  auto* const window = dynamic_cast<CompanionView*>(uiMgr().GetCurUi().Get());
  return window ? window->ButtonOf(companion) : nullptr;
}
