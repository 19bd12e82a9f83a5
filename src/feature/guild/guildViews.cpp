// The windows about the hero's guild.

#include <algorithm>

#include "base/accountValues.h"
#include "base/client.h"
#include "base/messages.h"
#include "base/timeMgr.h"
#include "core/text.h"
#include "feature/chat/chat.h"
#include "feature/guild/boss.h"
#include "feature/guild/buildingRow.h"
#include "feature/guild/donationRow.h"
#include "feature/guild/dungeon.h"
#include "feature/guild/guild.h"
#include "feature/rowAct.h"
#include "feature/tabs.h"
#include "host/gui/label.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/fontStyle.h"

// ---- The hero's guild

void clsGuildDataMgr::FillGuild(clsCompBaseUI& view) {
  // The window makes no sense without a guild, so the list of guilds opens in its place.
  if (OwnGuildUid() == 0) {
    ReleaseGuildView();
    return ShowGuildListView();
  }
  // Each of these messages can mean that the members, the applicants or the guild itself have
  // changed, so all three are asked for again. Asking for page 1 makes the handler of the reply
  // start the list of members afresh.
  view.Follow({"c_guild_new_message"_n, "c_guild_applicant_oper"_n, "c_guild_member_oper"_n,
               "c_reconnect_flag"_n},
              [] {
                // The hero himself may be the one who was dismissed; then there is no guild left
                // to ask about.
                if (OwnGuildUid() == 0) return;
                for_caller().Send("s_get_guild_info"_n, {OwnGuildUid()});
                for_caller().Send("s_get_guild_member_list"_n, {OwnGuildUid(), 1});
                for_caller().Send("s_get_guild_message_list"_n, {1});
              });
  view.OnClick("QuitBtn"_n, [this] {
    // Worked out at the press of the button, so that the warning fits the present number of
    // members and position: the last member dissolves the guild by leaving, a head hands it over,
    // others just lose what they gave.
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
  // The notice and the new name are typed into the same field; the button decides which request
  // gets the text. The text is read before the field is emptied.
  const auto sends = [&](Name button, Name request, Name reply) {
    view.OnClick(button, [=, &words] {
      const std::string typed = text::trim_typed(words.GetText());
      words.SetText("");
      if (typed.empty()) {
        return MessageMgr().ShowMessage("请先在输入框里写下内容", clsMessageMgr::kToast);
      }
      networkMgr().SendPto(request, {reply}, {}, {typed});
    });
  };
  sends("NoticeBtn"_n, "s_guild_modify_notice"_n, "c_guild_modify_notice"_n);
  sends("RenameBtn"_n, "s_guild_rename"_n, "c_guild_rename"_n);
  view.FollowByFrame(
      {"c_get_guild_info"_n, "c_get_guild_member_list"_n, "c_get_guild_message_list"_n,
       "c_guild_modify_notice"_n, "c_guild_rename"_n, "c_guild_applicant_oper"_n},
      [this, &view, tab = std::make_shared<int>(0)] { ShowGuild(view, tab); });
}

void clsGuildDataMgr::ShowGuild(clsCompBaseUI& view, const std::shared_ptr<int>& tab) const {
  view.FillTexts(Table{{"GuildName", told.guild.GuildName},
                       {"Level", told.guild.Level},
                       {"ChairmanName", told.guild.ChairmanName},
                       {"PeopleNum", told.guild.PeopleNum},
                       {"Fighting", told.guild.Fighting},
                       {"GuildRank", told.GuildRank},
                       {"Notice", told.guild.Notice}});
  view.Show("Writing"_n, told.Position == kHead);
  // The functions capture nothing, which lets the table be a constant; hence they reach the
  // manager through GuildDataMgr() and not through this.
  static constexpr WindowPart kParts[] = {
      {"成员", "guild/people", [](clsCompBaseUI& part) { GuildDataMgr().ShowMembers(part); }},
      {"申请", "guild/people", [](clsCompBaseUI& part) { GuildDataMgr().ShowApplies(part); },
       [] { return GuildDataMgr().MayAccept(); }, [] { return GuildDataMgr().GetApplyCount(); }},
  };
  ShowParts(view, kParts, tab);
}

// An act left at its default has nothing to offer, so {} stands for a person about whom the hero
// can do nothing.
struct clsGuildDataMgr::PersonActs {
  RowAct first = {}, second = {};
};

void clsGuildDataMgr::ShowPeople(clsCompBaseUI& part, const std::vector<Person>& people,
                                 const Closure<PersonActs(const Person&)>& actsOn) {
  // Works in two passes: the first makes the data of all rows, the second binds buttons and taps
  // to the finished rows by index. Both must go through people in the same order, or a button
  // would act on somebody else. actsOn is called in each pass and has to give the same answer both
  // times.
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
  part.FillList("List"_n, "common/person", rows);
  for (std::size_t i = 0; i < people.size(); ++i) {
    // A copy, since the tap handler is called after this loop has ended.
    const Value uid = people[i].Uid;
    const PersonActs acts = actsOn(people[i]);
    clsCompBaseUI& item = *part.Rows("List"_n)[i];
    OfferAct(item, "FirstBtn"_n, acts.first, uid);
    OfferAct(item, "SecondBtn"_n, acts.second, uid);
    OnTap(item, [uid] {
      // A tap on a row with uid 0, or on the hero himself, opens nothing.
      const bool isAwaited = uid == 0;
      if (uid != UserMgr().HEROUID && !isAwaited) ShowPlayerInfoView({uid});
    });
  }
}

void clsGuildDataMgr::ShowMembers(clsCompBaseUI& part) const {
  const auto oper = [](const char* text, MemberOper oper, int position) {
    // The plus turns the enum into a plain int for the list of arguments.
    return RowAct{text, "s_guild_member_oper", "c_guild_member_oper", {+oper, position}};
  };
  // Both are appointments and differ just in the position given: naming a deputy sends 1 and 2,
  // recalling him sends 1 and 3. A dismissal below sends 2 and 0.
  const RowAct name = oper("任命", kAppoint, kDeputy), recall = oper("免职", kAppoint, kMember);
  ShowPeople(part, told.members, [&](const Person& member) -> PersonActs {
    // Only the head gets buttons, and none on his own row.
    if (told.Position != kHead || member.Uid == UserMgr().HEROUID) return {};
    RowAct dismiss = oper("请出", kDismiss, 0);
    dismiss.question = text::Format("确定把%s请出公会？", {PlainText(member.Name)});
    return {member.Position == kDeputy ? recall : name, dismiss};
  });
}

void clsGuildDataMgr::ShowApplies(clsCompBaseUI& part) const {
  const auto oper = [](const char* text, int oper) {
    return RowAct{text, "s_guild_applicant_oper", "c_guild_applicant_oper", {oper}};
  };
  ShowPeople(part, told.applies, [&](const Person&) -> PersonActs {
    // The request tells the two apart by number, 1 to accept and 2 to refuse. The reply takes the
    // person off told.applies, whichever it was.
    return {oper("接受", 1), oper("拒绝", 2)};
  });
}

std::vector<Goal> clsGuildDataMgr::Donations() const {
  // One count for all kinds of donation together, so once it is used up every row turns to taken
  // at the same time.
  const int left = DonationRow::kTimes - told.DonateCount;
  // The first entry has no claim; it is a heading with the hero's own sums and the fund.
  std::vector<Goal> goals{
      {.text = text::Format("我的贡献 %d   公会代币 %d", {told.Donate, told.Exploit}),
       .note = text::Format("公会资金 %d", {told.GuildCoin})}};
  for (const DonationRow& row : DonationRow::kTable) {
    goals.push_back({.text = row.Name,
                     .rewards = {row.Gives},
                     .state = left > 0 ? Goal::kReady : Goal::kTaken,
                     .claim = Claims("s_guild_donate", {row.id}, "c_self_guild_info"),
                     .action = "捐献",
                     .done = "明天再来",
                     .price = row.Price,
                     .pays = "，捐给公会",
                     .note = text::Format("今日共剩%d次", {left})});
  }
  return goals;
}

// Each level needs the fund, and the hall ahead of it.
std::vector<Goal> clsGuildDataMgr::Buildings() const {
  std::vector<Goal> goals{{.text = text::Format("公会资金 %d", {told.GuildCoin}),
                           .note = "成员的捐献会增加资金，由会长和副会长用于建造"}};
  for (const Building& building : told.buildings) {
    const GuildBuildingRow* const row = GuildBuildingRow::kTable.Find(building.BId);
    // A building that the settings do not know has neither name nor price and is left out.
    if (!row) continue;
    // The price is that of the next level; 0 is read below as there being no next level.
    const int level = building.Level, price = row->PriceOf(level + 1);
    const bool isBusy = building.EndTime > 0,
               isAllowed = row->id == GuildBuildingRow::kHall || level < told.guild.Level;
    // The first barrier that applies is the one shown, so work in progress hides the other two.
    const std::string barrier = isBusy       ? "建造中，还需" + WaitUntil(building.EndTime)
                                : !price     ? "已经是最高等级"
                                : !isAllowed ? "请先升级议事厅"
                                             : "";
    const std::string action = level ? "升级" : "建造";
    // A missing rank or too small a fund is no barrier in words: with 500 in the fund and a price
    // of 800 the entry is not ready, but its note still tells the price.
    const bool isReady = barrier.empty() && MayAccept() && told.GuildCoin >= price;
    goals.push_back(
        {.text = text::Format("%s %d级", {row->Name, level}),
         .state = isReady ? Goal::kReady : Goal::kOpen,
         .claim = AsksFirst(
             text::Format("用%d公会资金%s%s？", {price, action, row->Name}),
             Claims(level ? "s_guild_building_lv_up" : "s_guild_open_building", {row->id})),
         .action = action,
         .isQuiet = true,
         .note = barrier.empty() ? text::Format("需要资金%d   %s", {price, row->Text}) : barrier});
  }
  return goals;
}

namespace {
constexpr const char* kSeenBuildings = "GuildBuildings";
}

int clsGuildDataMgr::LevelsBuilt() const {
  int levels = 0;
  for (const Building& building : told.buildings) {
    // Finished work counts as a level before the guild is told anew: level 3 with its EndTime
    // passed gives 4. When a later record says level 4 without work, the sum is still 4, so the
    // same level is not noticed twice.
    const bool isOver = building.EndTime > 0 && building.EndTime <= TimeMgr().GetTime();
    levels += building.Level + isOver;
  }
  return levels;
}

void clsGuildDataMgr::SeeBuildings() const {
  // The guild is kept beside the sum, because levels of different guilds must not be compared.
  SystemUtils().SetAccountValue(kSeenBuildings,
                                Table{{"Guild", told.guild.GuildUid}, {"Levels", LevelsBuilt()}});
}

bool clsGuildDataMgr::KnowsBuildings() const {
  return SystemUtils().GetAccountValue(kSeenBuildings)["Guild"_n] == told.guild.GuildUid;
}

bool clsGuildDataMgr::HasNewBuilding() const {
  // KnowsBuildings comes before the comparison, so a mark from another guild never counts. With 7
  // levels saved, 8 built ones are news and 7 are not.
  return OwnGuildUid() != 0 && KnowsBuildings() &&
         LevelsBuilt() > SystemUtils().GetAccountValue(kSeenBuildings)["Levels"_n].Int();
}

std::vector<Goal> clsGuildDataMgr::Events() const {
  std::vector<Goal> goals;
  for (const Event& event : told.events) {
    goals.push_back({.text = PlainText(event.Text), .note = DayAndTime(event.Time)});
  }
  return goals;
}

// ---- What its members fight together

// By number: 1 their dungeon, 2 their boss.
void AddGuildAdventures(Client&) {
  static constexpr WindowPart kParts[] = {
      {"副本", "guild/dungeon", [](clsCompBaseUI& part) { GuildDungeonMgr().ShowDungeon(part); }},
      {"BOSS", "guild/boss", [](clsCompBaseUI& part) { GuildBossMgr().ShowBoss(part); }}};
  uiMgr().Offer("GuildAdventureView"_n, "guild/adventure",
                [](clsCompBaseUI& view, const Args& params) {
                  if (OwnGuildUid() == 0) {
                    ReleaseGuildAdventureView();
                    return ShowGuildListView();
                  }
                  GuildBossMgr().AskForRanks();
                  // Turns the number into an index from 0: 1 gives 0, 2 gives 1, and 0 or less
                  // gives the dungeon as well. It is shared so that the choice outlasts the
                  // redraws.
                  const auto chosen = std::make_shared<int>(std::max(params[0].Int(), 1) - 1);
                  view.FollowByFrame({"c_guild_subline"_n, "c_guild_buy_subline_count"_n,
                                      "c_guild_get_boss"_n, "c_guild_get_attack_boss_rank"_n},
                                     [&view, chosen] { ShowParts(view, kParts, chosen); });
                });
}
