/*
 * Lets a hero without a guild page through the guilds, search for one by name, apply to one or
 * found his own. Replies land in told, and the window follows the same replies to draw itself
 * anew, so a button for a page or a search merely sends a request. Once the hero has a guild, the
 * window gives way to that of the guild. Applying and founding wait for the same moment, applyAt.
 */
#include <algorithm>
#include <vector>

#include "base/client.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "core/text.h"
#include "feature/chat/chat.h"
#include "feature/goals.h"
#include "feature/guild/guild.h"
#include "feature/guild/invitations.h"
#include "feature/rowAct.h"
#include "feature/tabs.h"
#include "host/gui/label.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"

// All guilds, a page at a time, for a hero who is in none; and how he founds one.
class GuildList : public Module {
 public:
  GuildList();
  void ClearData() override { told = {}; }

 private:
  void Fill(clsCompBaseUI& view) const;
  void Show(clsCompBaseUI& view) const;

  struct Told {
    int Page = 1, GuildCount = 0;
    std::vector<GuildInfo> GuildInfos;  // of the page
    double applyAt = 0;                 // when the hero may join one
  } told;
};

void AddGuildList(Client& client) { client.Add<GuildList>(); }

GuildList::GuildList() {
  for_maker().Install(
      "c_get_guild_list",
      [this](int Page, int Count, const std::vector<GuildInfo>& GuildInfos, double ApplyLefttime) {
        // Filled in the order in which Told declares its fields. The seconds that are left become
        // a point in time, which both countdowns can read later.
        told = {Page, Count, GuildInfos, TimeMgr().GetTime() + ApplyLefttime};
      });
  for_maker().Install("c_search_guild", [this](const GuildInfo& found) {
    // A found guild is shown as a list of one page with one entry; applyAt is left alone, so a
    // running wait goes on after a search.
    told.Page = told.GuildCount = 1;
    told.GuildInfos = {found};
  });
  uiMgr().Offer("GuildListView"_n, "guild/list",
                [this](clsCompBaseUI& view, const Args&) { Fill(view); });
}

namespace {

void AskForGuilds(int page) {
  networkMgr().SendPto("s_get_guild_list"_n, {"c_get_guild_list"_n}, {}, {page});
}

}  // namespace

void GuildList::Fill(clsCompBaseUI& view) const {
  if (OwnGuildUid() != 0) {
    ReleaseGuildListView();
    return ShowGuildView();
  }
  // Reads the field when a button is pressed, not when the window is filled, and trims what was
  // typed.
  const auto typed = [&view](Name edit) {
    return text::trim_typed(view.Comp<Edit>(edit).GetText());
  };
  view.OnClick("FindBtn"_n, [=] {
    const std::string name = typed("FindEdit"_n);
    if (name.empty()) return AskForGuilds(1);  // back to all
    networkMgr().SendPto("s_search_guild"_n, {"c_search_guild"_n}, {}, {name});
  });
  view.OnClick("CreateBtn"_n, [=] {
    networkMgr().SendPto("s_create_guild"_n, {"c_create_guild"_n}, {},
                         {typed("NameEdit"_n), typed("NoticeEdit"_n)});
  });
  CountDown(view, "CreateBtn"_n, "创建", [this] { return told.applyAt; });
  Edit& notice = view.Comp<Edit>("NoticeEdit"_n);
  notice.On(UiEvent::OnChanged, [&notice] { LimitWords(notice, kLongestNotice); });
  guildInvitations().OfferIn(view);
  view.Follow({"c_get_guild_list"_n, "c_search_guild"_n}, [this, &view] { Show(view); });
  // Once the hero is in one, its own window takes over.
  if (clsUserData* const hero = UserMgr().Hero()) {
    view.Follow(*hero, {"GuildUid"_n}, [] {
      if (OwnGuildUid() != 0) ShowGuildView();
    });
  }
  AskForGuilds(1);
}

void GuildList::Show(clsCompBaseUI& view) const {
  const RowAct join{"申请", "s_join_guild", "c_join_guild"};
  Table rows;
  for (const GuildInfo& guild : told.GuildInfos) {
    Table row = guild.Row();
    row.Set("Second"_n, join.text);
    rows.Push(row);
  }
  view.TurnList("List"_n, told.Page);
  view.FillList("List"_n, "common/person", rows, [&](clsCompBaseUI& item, const Value& row) {
    OnTap(item);
    // Rows of this layout have two buttons; an empty act is given to the first, as applying is all
    // that can be done here.
    OfferAct(item, "FirstBtn"_n, {}, {});
    OfferAct(item, "SecondBtn"_n, join, row["Uid"_n]);
    CountDown(item, "SecondBtn"_n, join.text, [this] { return told.applyAt; });
  });
  const int perPage = CONST()["GUILD_CONST"_n]["SHOW_GUILD_PAGE_NUM"_n].Int(1);
  // Rounds up, so that a last page that is partly filled counts too: 41 guilds at 20 a page give
  // 60 / 20 = 3. No guilds at all still make one page.
  const int pages = std::max((told.GuildCount + perPage - 1) / perPage, 1);
  ShowPaging(view, told.Page, pages, AskForGuilds);
}
