#include "feature/guild/guild.h"

#include <algorithm>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/row/rowReader.h"
#include "base/setting.h"
#include "base/since.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/chat/chat.h"
#include "feature/guild/boss.h"
#include "feature/guild/donationRow.h"
#include "feature/guild/invitations.h"
#include "feature/rowAct.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"
#include "record/item/reward.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/fontStyle.h"

namespace {

void SetOwnGuildName(const std::string& name) {
  if (clsUserData* const hero = UserMgr().Hero()) hero->SetGuildName(name);
}

void Prompt(const char* text) { MessageMgr().ShowMessage(text, clsMessageMgr::kToast); }

}  // namespace

const RowTable<DonationRow> DonationRow::kTable("setting/guild_cfg", "DONATE");

void DonationRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Name, Price, Gives);
  CheckPrice(in, {Gives}, Price);
}

Value OwnGuildUid() {
  const clsUserData* const hero = UserMgr().Hero();
  return hero && hero->GetGuildUid() ? hero->GetGuildUid() : Value(0);
}

GuildInfo::GuildInfo(const Value& record)
    : GuildUid(record["GuildUid"_n]),
      GuildName(record["GuildName"_n].Text()),
      ChairmanName(record["ChairmanName"_n].Text()),
      Notice(record["Notice"_n].Text()),
      Level(record["Level"_n].Int()),
      PeopleNum(record["PeopleNum"_n].Int()),
      Fighting(record["Fighting"_n].Number()) {}

Table GuildInfo::Row() const {
  return Table{{"Uid", GuildUid},
               {"Name", GuildName},
               {"Level", Level},
               {"Fighting", Fighting},
               {"State", text::Format("会长%s  %d人", {ChairmanName, PeopleNum})},
               {"Count", ""}};
}

clsGuildDataMgr::Person::Person(const Value& record)
    : Uid(record["Uid"_n]),
      Name(record["Name"_n].Text()),
      Level(record["Level"_n].Int()),
      Position(record["Position"_n].Int()),
      Fighting(record["Fighting"_n].Number()),
      OnLine(record["OnLine"_n] == 1) {}

clsGuildDataMgr::Event::Event(const Value& record)
    : Time(record["Time"_n].Int()), Text(record["Text"_n].Text()) {}

clsGuildDataMgr& GuildDataMgr() { return Client::Current().Get<clsGuildDataMgr>(); }

clsGuildDataMgr::clsGuildDataMgr() {
  Client::Current().Provide<GuildService>(*this);
  clsForMaker& on = for_maker();

  UserHub().AddEvent("clsGuildDataMgr", {"c_hero_create"_n, "c_hero_change_int"_n},
                     [this](const Raised&) { NoticeChange(); });

  // ---- The hero's guild
  on.Install("c_get_guild_info", [this](const Value& GuildUid, const GuildInfo& info,
                                        const Table& /*BuildInfo*/, int GuildRank) {
    told.guild = info;
    told.guild.GuildUid = GuildUid;
    told.GuildRank = GuildRank;
    guildInvitations().SetCount(0);
    SetOwnGuildName(info.GuildName);
  });
  on.Install("c_create_guild", [](const std::string& GuildName, const std::string& /*Notice*/) {
    SetOwnGuildName(GuildName);
  });
  on.Install("c_get_guild_member_list", [this](const Value& GuildUid, int Page, int /*Count*/,
                                               const std::vector<Person>& members) {
    if (GuildUid != told.guild.GuildUid) return;
    if (Page <= 1) told.members.clear();
    told.members.insert(told.members.end(), members.begin(), members.end());
  });
  on.Install("c_guild_modify_notice", [this](const std::string& NewNotice) {
    told.guild.Notice = NewNotice;
    Prompt("宣言修改成功");
  });
  on.Install("c_guild_rename", [this](const std::string& GuildName) {
    told.guild.GuildName = GuildName;
    SetOwnGuildName(GuildName);
  });
  on.Install("c_quit_guild",
             [this](const Value& /*GuildUid*/, const std::string& /*GuildName*/, int /*LeftTime*/) {
               RemoveGuildData();
               Prompt("成功退出公会");
             });
  on.Install("c_dissolution_guild", [this] {
    RemoveGuildData();
    Prompt("公会已经解散");
  });
  on.Install("c_guild_member_oper", [this](const Value& UserUid, int Oper, int /*Position*/) {
    if (Oper != kDismiss || UserUid != UserMgr().HEROUID) return;
    RemoveGuildData();
    Prompt("你已被请出公会");
  });
  KEEP(c_self_guild_info, std::ignore, std::ignore, told.Position, std::ignore, told.Donate,
       told.GuildCoin, told.DonateCount, std::ignore);
  on.Install("c_guild_event_record", [this](int /*Type*/, int /*Page*/, int /*maxpage*/,
                                            const std::vector<Event>& Records) {
    told.events = Records;
    told.eventsSince = host().time.Wall();
  });

  // ---- Who wants to join, and where the hero does
  on.Install("c_get_guild_message_list",
             [this](int /*Page*/, int Count, const std::vector<Person>& GuildMessageInfos) {
               told.applies = GuildMessageInfos;
               UpdateApplyCount(Count);
             });
  on.Install("c_guild_new_message", [this](int NewCount) { UpdateApplyCount(NewCount); });
  on.Install("c_guild_applicant_oper", [this](const Value& UserUid, int /*Oper*/) {
    std::erase_if(told.applies, [&](const Person& each) { return each.Uid == UserUid; });
    UpdateApplyCount(told.ApplyCount - 1);
  });
  on.Install("c_join_guild", [](const Value& /*GuildUid*/, const std::string& GuildName) {
    if (!GuildName.empty()) Prompt("申请成功");
  });

  // ---- What the fight asks for
  on.Install("c_guildpvp_mercenary_pos_info",
             [this](const Table& MerPosInfo, const Table& MerHpInfo) {
               told.Embattle.clear();
               for (const auto& [place, each] : MerPosInfo) {
                 told.Embattle.push_back(each["Uid"_n].Int());
               }
               if (!MerHpInfo.Empty()) told.MerHpInfo.clear();
               for (const auto& [place, each] : MerHpInfo) {
                 told.MerHpInfo[each["MercenaryId"_n].Int()] = each["HpPercent"_n].Number();
               }
             });
  wounds().Follow(STAGE_GUILD_PVP_TYPE, [this](int companion) {
    const auto found = told.MerHpInfo.find(companion);
    return found == told.MerHpInfo.end() ? 100 : found->second;
  });
  on.Install("c_guild_give_wish", [](int Flag, int RewardId, double RewardCount) {
    if (Flag != 1) return;
    AddRewardPopup({Reward(RewardId, RewardCount)});
  });

  on.Install("c_guild_wish_request", [](int Flag, const Table& /*MInfo*/) {
    if (Flag == 0) Prompt("今天您已经祈愿过啦！");
  });
  on.Install("c_guild_do_wish_request",
             [](int /*CanWish*/, int Type, int /*Chipid*/, int /*Chipnum*/) {
               if (Type == 1) Prompt("成功发布心愿");
             });

  KEEP(c_guild_wish_window_list, told.wishNews, std::ignore, std::ignore, std::ignore);
  KEEP(c_return_guildpvp_front_message_info, std::ignore, told.spyBonus);

  RedDotMgr().Answer(82, [this] { return told.ApplyCount; });
  RedDotMgr().Answer(85, [this] { return told.wishNews != 0; });
  RedDotMgr().Answer(329, [this] { return told.spyBonus == 1; });
  uiMgr().Offer("GuildView"_n, "guild/view",
                [this](clsCompBaseUI& view, const Args&) { FillGuild(view); });
  OfferGoals(
      "GuildWorkView"_n, "公会", {"c_self_guild_info", "c_guild_event_record"},
      [this]() -> std::vector<GoalPage> {
        return {{"捐献", [this] { return Donations(); }}, {"记录", [this] { return Events(); }}};
      },
      [this] {
        constexpr int kKept = 60;  // seconds
        if (WallSince(told.eventsSince) <= kKept) return;
        networkMgr().SendPto("s_get_guild_event_record"_n, {"c_guild_event_record"_n}, {}, {1, 1});
      });
}

void clsGuildDataMgr::UpdateApplyCount(int count) {
  told.ApplyCount = std::max(count, 0);
  EventMgr().DispatchEvent("GUILD_NEW_APPLY"_n);
}

void clsGuildDataMgr::RemoveGuildData() {
  ForgetGuild();
  SetOwnGuildName("");
  if (clsUserData* const hero = UserMgr().Hero()) hero->SetGuildUid(0);
}

void clsGuildDataMgr::ForgetGuild() {
  uiMgr().ReleaseGuildView();
  uiMgr().ReleaseGuildWorkView();
  uiMgr().ReleaseGuildAdventureView();
  ClearData();
  GuildBossMgr().Clear();
  UpdateApplyCount(0);
  ChatMgr().ClearAllMsgByChannel(CONST()["NAME2CHANNEL_ID"_n]["CHAT_GUILD"_n].Int());
}

// Also while the link was away.
void clsGuildDataMgr::NoticeChange() {
  const Value uid = OwnGuildUid();
  if (told.ownUid == uid) return;
  if (told.ownUid != 0) ForgetGuild();
  told.ownUid = uid;
}

// ---- The hero's guild

void clsGuildDataMgr::FillGuild(clsCompBaseUI& view) {
  if (OwnGuildUid() == 0) {
    uiMgr().ReleaseGuildView();
    return uiMgr().ShowGuildListView();
  }
  view.Follow({"c_guild_new_message"_n, "c_guild_applicant_oper"_n, "c_guild_member_oper"_n,
               "c_reconnect_flag"_n},
              [] {
                if (OwnGuildUid() == 0) return;
                for_caller().Send("s_get_guild_info"_n, {OwnGuildUid()});
                for_caller().Send("s_get_guild_member_list"_n, {OwnGuildUid(), 1});
                for_caller().Send("s_get_guild_message_list"_n, {1});
              });
  view.OnClick("QuitBtn"_n, [this] {
    const bool isLast = told.guild.PeopleNum <= 1;
    MessageMgr().Ask(isLast ? "退出后公会将解散，确定退出？"
                     : IsHead() ? "退出后会失去你的贡献，会长也将由别人担任，确定退出公会？"
                                : "退出后会失去你的贡献，确定退出公会？",
                     Claims("s_quit_guild", {}, "c_quit_guild"));
  });
  view.OnClick("DissolveBtn"_n, [] {
    MessageMgr().Ask("解散后所有成员都会离开，确定解散公会？",
                     Claims("s_dissolution_guild", {}, "c_dissolution_guild"));
  });
  Edit& words = view.Comp<Edit>("WordsEdit"_n);
  words.On(UiEvent::OnChanged, [&words] { LimitWords(words, kLongestNotice); });
  const auto sends = [&](Name button, Name request, Name reply) {
    view.OnClick(button, [=, &words] {
      const std::string typed = text::trim_typed(words.GetText());
      words.SetText("");
      if (typed.empty()) return Prompt("请先在输入框里写下内容");
      networkMgr().SendPto(request, {reply}, {}, {typed});
    });
  };
  sends("NoticeBtn"_n, "s_guild_modify_notice"_n, "c_guild_modify_notice"_n);
  sends("RenameBtn"_n, "s_guild_rename"_n, "c_guild_rename"_n);
  view.FollowByFrame(
      {"c_get_guild_info"_n, "c_get_guild_member_list"_n, "c_get_guild_message_list"_n,
       "c_guild_modify_notice"_n, "c_guild_rename"_n, "c_guild_applicant_oper"_n, "TurnGuildTab"_n},
      [this, &view] { ShowGuild(view); });
}

void clsGuildDataMgr::ShowGuild(clsCompBaseUI& view) {
  enum { kMembers, kApplies };
  const bool mayAccept = told.Position == kHead || told.Position == kDeputy;
  const bool showsApplies = mayAccept && told.tab == kApplies;
  view.FillTexts(Table{{"GuildName", told.guild.GuildName},
                       {"Level", told.guild.Level},
                       {"ChairmanName", told.guild.ChairmanName},
                       {"PeopleNum", told.guild.PeopleNum},
                       {"Fighting", told.guild.Fighting},
                       {"GuildRank", told.GuildRank},
                       {"Notice", told.guild.Notice}});
  view.Show("Writing"_n, told.Position == kHead);

  Table tabs = Table::List({Table{{"Name", "成员"}, {"Count", ""}}});
  if (mayAccept) {
    tabs.Push(Table{{"Name", "申请"}, {"Count", told.ApplyCount ? Value(told.ApplyCount) : ""}});
  }
  view.FillList("Tabs"_n, "common/tab", tabs);
  for (std::size_t i = 0; i < tabs.Count(); ++i) {
    clsCompBaseUI& tab = *view.Rows("Tabs"_n)[i];
    tab.Comp<CheckButton>("Btn"_n).SetCheck(showsApplies == (i == kApplies));
    tab.OnClick("Btn"_n, [this, i] {
      told.tab = static_cast<int>(i);
      UserHub().DispatchEvent("TurnGuildTab"_n);
    });
  }
  view.TurnList("List"_n, showsApplies);
  showsApplies ? ShowApplies(view) : ShowMembers(view);
}

struct clsGuildDataMgr::PersonActs {
  RowAct first = {}, second = {};
};

void clsGuildDataMgr::ShowPeople(clsCompBaseUI& view, const std::vector<Person>& people,
                                 const Closure<PersonActs(const Person&)>& actsOn) {
  Table rows;
  for (const Person& person : people) {
    const PersonActs acts = actsOn(person);
    rows.Push(Table{{"Name", person.Name},
                    {"Level", person.Level},
                    {"Fighting", person.Fighting},
                    {"State", person.Position == kHead     ? "会长"
                              : person.Position == kDeputy ? "副会长"
                              : person.OnLine              ? "在线"
                                                           : "离线"},
                    {"Count", ""},
                    {"First", acts.first.text},
                    {"Second", acts.second.text}});
  }
  view.FillList("List"_n, "common/person", rows);
  for (std::size_t i = 0; i < people.size(); ++i) {
    const Value uid = people[i].Uid;
    const PersonActs acts = actsOn(people[i]);
    clsCompBaseUI& item = *view.Rows("List"_n)[i];
    OfferAct(item, "FirstBtn"_n, acts.first, uid);
    OfferAct(item, "SecondBtn"_n, acts.second, uid);
    OnTap(item, [uid] {
      const bool isAwaited = uid == 0;
      if (uid != UserMgr().HEROUID && !isAwaited) uiMgr().ShowPlayerInfoView({uid});
    });
  }
}

void clsGuildDataMgr::ShowMembers(clsCompBaseUI& view) const {
  const auto oper = [](const char* text, MemberOper oper, int position) {
    return RowAct{text, "s_guild_member_oper", "c_guild_member_oper", {+oper, position}};
  };
  const RowAct name = oper("任命", kAppoint, kDeputy), recall = oper("免职", kAppoint, kMember);
  ShowPeople(view, told.members, [&](const Person& member) -> PersonActs {
    if (told.Position != kHead || member.Uid == UserMgr().HEROUID) return {};
    RowAct dismiss = oper("请出", kDismiss, 0);
    dismiss.question = text::Format("确定把%s请出公会？", {PlainText(member.Name)});
    return {member.Position == kDeputy ? recall : name, dismiss};
  });
}

void clsGuildDataMgr::ShowApplies(clsCompBaseUI& view) const {
  const auto oper = [](const char* text, int oper) {
    return RowAct{text, "s_guild_applicant_oper", "c_guild_applicant_oper", {oper}};
  };
  ShowPeople(view, told.applies, [&](const Person&) -> PersonActs {
    return {oper("接受", 1), oper("拒绝", 2)};
  });
}

std::vector<Goal> clsGuildDataMgr::Donations() const {
  const int left = DonationRow::kTimes - told.DonateCount;
  std::vector<Goal> goals{{.text = text::Format("我的贡献 %d", {told.Donate}),
                           .note = text::Format("全公会 %d", {told.GuildCoin})}};
  for (const DonationRow& row : DonationRow::kTable) {
    const Closure<void()> donate = Claims("s_guild_donate", {row.id}, "c_self_guild_info");
    const std::string question = "确定捐献" + NamesOf({row.Price}) + "？";
    goals.push_back({.text = row.Name,
                     .rewards = {row.Gives},
                     .state = left > 0 ? Goal::kReady : Goal::kTaken,
                     .claim = [=] { MessageMgr().Ask(question, donate); },
                     .action = "捐献",
                     .done = "明天再来",
                     .price = row.Price,
                     .note = text::Format("今日共剩%d次", {left})});
  }
  return goals;
}

std::vector<Goal> clsGuildDataMgr::Events() const {
  std::vector<Goal> goals;
  for (const Event& event : told.events) {
    const std::tm time = host().time.Local(event.Time);
    goals.push_back({.text = event.Text,
                     .note = text::Format("%d月%d日 %02d:%02d", {time.tm_mon + 1, time.tm_mday,
                                                                 time.tm_hour, time.tm_min})});
  }
  return goals;
}
