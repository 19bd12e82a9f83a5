#include "feature/guild/invitations.h"

#include <algorithm>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/setting.h"
#include "feature/badge.h"
#include "feature/goals.h"
#include "feature/rowAct.h"
#include "host/gui/label.h"
#include "record/userMgr.h"

GuildInvitations& guildInvitations() { return Client::Current().Get<GuildInvitations>(); }

void AddGuildInvitations(Client& client) { client.Add<GuildInvitations>(); }

GuildInvitations::GuildInvitations() {
  clsForMaker& on = for_maker();
  on.Install("c_get_guild_recruit_message_list",
             [this](int /*Page*/, int Count, const std::vector<GuildInfo>& GuildRecruitInfos) {
               told.guilds = GuildRecruitInfos;
               SetCount(Count);
             });
  on.Install("c_guild_new_recruit", [this](int NewCount) { SetCount(NewCount); });
  on.Install("c_guild_recruit_oper", [this](const Value& GuildUid, int /*Oper*/) {
    std::erase_if(told.guilds, [&](const GuildInfo& each) { return each.GuildUid == GuildUid; });
    SetCount(told.count - 1);
  });
  on.Install("c_guild_recruit", [] {
    MessageMgr().ShowMessage("招募成功", clsMessageMgr::kToast);
    GuildDataMgr().UpdateRecruitTime(CONST()["GUILD_CONST"_n]["RECRUIT_CD_TIME"_n].Number());
  });
  RedDotMgr().Answer(81, [this] { return told.count; });
}

void GuildInvitations::SetCount(int count) {
  told.count = std::max(count, 0);
  EventMgr().DispatchEvent("GUILD_NEW_RECRUITS"_n);
}

void GuildInvitations::OfferIn(clsCompBaseUI& list) const {
  list.OnClick("InvitationsBtn"_n, [this, &list] {
    clsCompBaseUI& frame = list.SetPart("Frame"_n, "guild/invitations");
    frame.Follow({"c_guild_new_recruit"_n}, [] {
      networkMgr().SendPto("s_get_guild_recruit_message_list"_n,
                           {"c_get_guild_recruit_message_list"_n}, {}, {1});
    });
    frame.Follow({"c_get_guild_recruit_message_list"_n, "c_guild_recruit_oper"_n},
                 [this, &frame] { Fill(frame); });
  });
}

void GuildInvitations::Fill(clsCompBaseUI& frame) const {
  const RowAct accept{"接受", "s_guild_recruit_oper", "c_guild_recruit_oper", {1}},
      refuse{"拒绝", "s_guild_recruit_oper", "c_guild_recruit_oper", {2}};
  Table rows;
  for (const GuildInfo& guild : told.guilds) {
    Table row = guild.Row();
    row.Set("First"_n, accept.text);
    row.Set("Second"_n, refuse.text);
    rows.Push(row);
  }
  frame.FillList("List"_n, "common/person", rows, [&](clsCompBaseUI& item, const Value& row) {
    OnTap(item);
    OfferAct(item, "FirstBtn"_n, accept, row["Uid"_n]);
    OfferAct(item, "SecondBtn"_n, refuse, row["Uid"_n]);
  });
}

void OfferInvitation(clsCompBaseUI& view, Name button, const Table& player) {
  const Value& uid = player["Uid"_n];
  CountDown(view, button, "邀请入会", [] { return GuildDataMgr().GetRecruitTime(); });
  OfferAct(view, button, {"邀请入会", "s_guild_recruit", "c_guild_recruit"}, uid,
           GuildDataMgr().IsHead() && uid != UserMgr().HEROUID && player["GuildName"_n] == "");
}
