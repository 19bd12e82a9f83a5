#include "feature/guild/guildList.h"

#include <algorithm>

#include "base/messages.h"
#include "base/setting.h"
#include "core/text.h"
#include "feature/chat/chat.h"
#include "feature/guild/guild.h"
#include "feature/guild/invitations.h"
#include "feature/rowAct.h"
#include "host/gui/label.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"

GuildList::GuildList() {
  KEEP(c_get_guild_list, told.Page, told.GuildCount, told.GuildInfos, std::ignore);
  for_maker().Install("c_search_guild", [this](const GuildInfo& found) {
    told.Page = told.GuildCount = 1;
    told.GuildInfos = {found};
  });
  uiMgr().Offer("GuildListView"_n, "guild/list",
                [this](clsCompBaseUI& view, const Args&) { Fill(view); });
}

void GuildList::Fill(clsCompBaseUI& view) const {
  if (OwnGuildUid() != 0) {
    uiMgr().ReleaseGuildListView();
    return uiMgr().ShowGuildView();
  }
  const auto turn = [](int page) {
    networkMgr().SendPto("s_get_guild_list"_n, {"c_get_guild_list"_n}, {}, {page});
  };
  const auto typed = [&view](Name edit) {
    return text::trim_typed(view.Comp<Edit>(edit).GetText());
  };
  view.OnClick("PreBtn"_n, [=, this] { turn(told.Page - 1); });
  view.OnClick("NextBtn"_n, [=, this] { turn(told.Page + 1); });
  view.OnClick("FindBtn"_n, [=] {
    const std::string name = typed("FindEdit"_n);
    if (name.empty()) return turn(1);  // back to all
    networkMgr().SendPto("s_search_guild"_n, {"c_search_guild"_n}, {}, {name});
  });
  view.OnClick("CreateBtn"_n, [=] {
    networkMgr().SendPto("s_create_guild"_n, {"c_create_guild"_n}, {},
                         {typed("NameEdit"_n), typed("NoticeEdit"_n)});
  });
  Edit& notice = view.Comp<Edit>("NoticeEdit"_n);
  notice.On(UiEvent::OnChanged, [&notice] { LimitWords(notice, kLongestNotice); });
  guildInvitations().OfferIn(view);
  view.Follow({"c_get_guild_list"_n, "c_search_guild"_n}, [this, &view] { Show(view); });
  // Once the hero is in one, its own window takes over.
  if (clsUserData* const hero = UserMgr().Hero()) {
    view.Follow(*hero, {"GuildUid"_n}, [] {
      if (OwnGuildUid() != 0) uiMgr().ShowGuildView();
    });
  }
  turn(1);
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
    OfferAct(item, "FirstBtn"_n, {}, {});
    OfferAct(item, "SecondBtn"_n, join, row["Uid"_n]);
  });
  const int perPage = CONST()["GUILD_CONST"_n]["SHOW_GUILD_PAGE_NUM"_n].Int(1);
  const int pages = std::max((told.GuildCount + perPage - 1) / perPage, 1);
  view.FillTexts(Table{{"Page", told.Page}, {"Pages", pages}});
  view.Show("PreBtn"_n, told.Page > 1);
  view.Show("NextBtn"_n, told.Page < pages);
}
