/*
 * Registers the guild's adventure view, which shows one page of kPages under a row of tabs. The
 * number of the chosen page is a shared int, held by the view's refresh function and by each tab's
 * click handler. A click changes it and sends TurnGuildPage, one of the events on which ShowPage
 * fills the view again.
 */
#include "feature/guild/adventure.h"

#include <algorithm>
#include <memory>

#include "base/userHub.h"
#include "feature/guild/boss.h"
#include "feature/guild/dungeon.h"
#include "feature/guild/guild.h"
#include "host/gui/buttons.h"
#include "screen/view/uiMgr.h"

namespace {

struct Page {
  const char *name, *layout;
  void (*show)(clsCompBaseUI& page);
};
constexpr Page kPages[] = {
    {"副本", "guild/dungeon", [](clsCompBaseUI& page) { GuildDungeonMgr().ShowDungeon(page); }},
    {"BOSS", "guild/boss", [](clsCompBaseUI& page) { GuildBossMgr().ShowBoss(page); }}};

void ShowPage(clsCompBaseUI& view, const std::shared_ptr<int>& chosen) {
  Table tabs;
  for (const Page& page : kPages) tabs.Push(Table{{"Name", page.name}, {"Count", ""}});
  int number = 0;
  view.FillList("Tabs"_n, "common/tab", tabs, [&](clsCompBaseUI& tab, const Value&) {
    // Rises once for each tab, so the first is page 1. The handler below copies the number, since
    // the counter goes on.
    tab.Comp<CheckButton>("Btn"_n).SetCheck(++number == *chosen);
    tab.OnClick("Btn"_n, [chosen, number] {
      *chosen = number;
      UserHub().DispatchEvent("TurnGuildPage"_n);
    });
  });
  const Page& page = kPages[*chosen - 1];
  page.show(view.SetPart("Page"_n, page.layout));
}

}  // namespace

void OfferGuildAdventures() {
  uiMgr().Offer("GuildAdventureView"_n, "guild/adventure",
                [](clsCompBaseUI& view, const Args& params) {
                  if (OwnGuildUid() == 0) {
                    uiMgr().ReleaseGuildAdventureView();
                    return uiMgr().ShowGuildListView();
                  }
                  const auto chosen =
                      std::make_shared<int>(std::clamp<int>(params[0].Int(), 1, std::size(kPages)));
                  GuildBossMgr().AskForRanks();
                  view.FollowByFrame(
                      {"c_guild_subline"_n, "c_guild_buy_subline_count"_n, "c_guild_get_boss"_n,
                       "c_guild_get_attack_boss_rank"_n, "TurnGuildPage"_n},
                      [chosen, &view] { ShowPage(view, chosen); });
                });
}
