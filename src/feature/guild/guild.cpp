/*
 * Keeps the client's picture of the hero's guild and offers the windows that show it. The
 * constructor installs handlers for the guild's replies; they write into the shared state told,
 * and the badges, goal pages and the fight read it from there when they are asked. Leaving,
 * dissolution and dismissal go through RemoveGuildData, while a new guild uid on the hero goes
 * through NoticeChange. Both clear by way of ForgetGuild, which must run before the uid of the
 * next guild is noted, as it resets told as a whole.
 */
#include "feature/guild/guild.h"

#include <algorithm>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/row/rowReader.h"
#include "base/setting.h"
#include "base/since.h"
#include "base/timeMgr.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/chat/chat.h"
#include "feature/guild/boss.h"
#include "feature/guild/donationRow.h"
#include "feature/guild/invitations.h"
#include "feature/guild/runeLab.h"
#include "feature/guild/spying.h"
#include "feature/guild/wishes.h"
#include "link/networkMgr.h"
#include "record/item/reward.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"

namespace {

void SetOwnGuildName(const std::string& name) {
  if (clsUserData* const hero = UserMgr().Hero()) hero->SetGuildName(name);
}

bool IsOpen(Name feature) { return Client::Current().Get<FuncOpenService>().IsFuncOpen(feature); }

void Prompt(const char* text) { MessageMgr().ShowMessage(text, clsMessageMgr::kToast); }

}  // namespace

const RowTable<DonationRow> DonationRow::kTable("setting/guild_cfg", "DONATE");

void DonationRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Name, Price, Gives);
  CheckPrice(in, {Gives}, Price);
}

// Without a hero, or with an empty uid, this is a plain 0, so that callers need just one
// comparison to learn that there is no guild.
Value OwnGuildUid() {
  const clsUserData* const hero = UserMgr().Hero();
  return hero && hero->GetGuildUid() ? hero->GetGuildUid() : Value(0);
}

Goal WayToGuilds(const std::string& text) {
  return {.text = text,
          .state = Goal::kReady,
          .claim = [] { ShowGuildListView(); },
          .action = "找公会",
          .isQuiet = true};
}

GuildInfo::GuildInfo(const Value& record)
    : GuildUid(record["GuildUid"_n]),
      GuildName(record["GuildName"_n].Text()),
      ChairmanName(record["ChairmanName"_n].Text()),
      Notice(record["Notice"_n].Text()),
      Level(record["Level"_n].Int()),
      PeopleNum(record["PeopleNum"_n].Int()),
      Recruittime(record["Recruittime"_n].Number()),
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

clsGuildDataMgr::Building::Building(const Value& record)
    : BId(record["BId"_n].Int()), Level(std::clamp(record["Level"_n].Int(), 0, kMostLevel)) {
  // The record holds the seconds that are left, which are turned into a point in time so that it
  // stays right however late it is read. At time 1000 with 60 left, EndTime is 1060; with nothing
  // left it stays 0, for no work.
  const double left = record["UpdateTime"_n].Number();
  EndTime = left > 0 ? TimeMgr().GetTime() + left : 0;
}

clsGuildDataMgr::Event::Event(const Value& record)
    : Time(record["Time"_n].Number()), Text(record["Text"_n].Text()) {}

clsGuildDataMgr& GuildDataMgr() { return Client::Current().Get<clsGuildDataMgr>(); }

void AddGuild(Client& client) { client.Add<clsGuildDataMgr>(); }

clsGuildDataMgr::clsGuildDataMgr() {
  Client::Current().Provide<GuildService>(*this);
  clsForMaker& on = for_maker();

  UserHub().AddEvent("clsGuildDataMgr", {"c_hero_create"_n, "c_hero_change_int"_n},
                     [this](const Raised&) { NoticeChange(); });
  // The position also arrives with c_self_guild_info below; both write the same field, so the
  // later one counts.
  UserHub().AddEvent("clsGuildDataMgr position", {"GuildPosition"_n}, [this](const Raised& event) {
    told.Position = text::ToNumber(event[0].ToText()).Int();
  });

  // ---- The hero's guild
  on.Install("c_get_guild_info", [this](const Value& GuildUid, const GuildInfo& info,
                                        const std::vector<Building>& BuildInfo, int GuildRank) {
    told.guild = info;
    // The uid comes as an argument of its own, so it is set after the record has been copied over
    // the whole of told.guild.
    told.guild.GuildUid = GuildUid;
    told.GuildRank = GuildRank;
    told.buildings = BuildInfo;
    // This has to follow the assignments above, since the mark is made from told.guild and
    // told.buildings. Without it the levels that a newly joined guild already has would have no
    // mark to be compared with, and HasNewBuilding would stay false.
    if (GuildUid == OwnGuildUid() && !KnowsBuildings()) SeeBuildings();  // of a new guild
    UpdateRecruitTime(info.Recruittime);
    guildInvitations().SetCount(0);
    SetOwnGuildName(info.GuildName);
  });
  on.Install("c_create_guild", [](const std::string& GuildName, const std::string& /*Notice*/) {
    SetOwnGuildName(GuildName);
  });
  on.Install("c_get_guild_member_list", [this](const Value& GuildUid, int Page, int /*Count*/,
                                               const std::vector<Person>& members) {
    // The members come in pages. Those of another guild are dropped, page 1 starts the list
    // afresh, and later pages are added at its end.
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
    // The same reply comes for appointments and for other members; just the dismissal of the hero
    // himself ends his membership.
    if (Oper != kDismiss || UserUid != UserMgr().HEROUID) return;
    RemoveGuildData();
    Prompt("你已被请出公会");
  });
  KEEP(c_self_guild_info, std::ignore, std::ignore, told.Position, told.Exploit, told.Donate,
       told.GuildCoin, told.DonateCount, std::ignore);
  on.Install("c_guild_event_record", [this](int /*Type*/, int /*Page*/, int /*maxpage*/,
                                            const std::vector<Event>& Records) {
    told.events = Records;
    // Wall time of this reply, by which the work window decides whether the records are fresh
    // enough.
    told.eventsSince = host().time.Wall();
  });

  // ---- Who wants to join, and where the hero does
  on.Install("c_get_guild_message_list",
             [this](int /*Page*/, int Count, const std::vector<Person>& GuildMessageInfos) {
               told.applies = GuildMessageInfos;
               // The total is taken from the reply and not from the size of the list.
               UpdateApplyCount(Count);
             });
  on.Install("c_guild_new_message", [this](int NewCount) { UpdateApplyCount(NewCount); });
  on.Install("c_guild_applicant_oper", [this](const Value& UserUid, int /*Oper*/) {
    std::erase_if(told.applies, [&](const Person& each) { return each.Uid == UserUid; });
    // The reply tells no new total, so it is counted down here. Should it be 0 already,
    // UpdateApplyCount turns the -1 back into 0.
    UpdateApplyCount(told.ApplyCount - 1);
  });
  on.Install("c_join_guild", [](const Value& /*GuildUid*/, const std::string& GuildName) {
    if (!GuildName.empty()) Prompt("申请成功");
  });

  // ---- What the fight asks for
  on.Install("c_guildpvp_mercenary_pos_info",
             [this](const Table& MerPosInfo, const Table& MerHpInfo) {
               // The line-up is rebuilt each time, but the health is replaced only if the reply
               // brings some: an empty table leaves the percentages that are known from before.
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
    // A companion without an entry counts as unhurt, with 100 percent.
    return found == told.MerHpInfo.end() ? 100 : found->second;
  });
  RedDotMgr().Answer(82, [this] { return told.ApplyCount; });
  RedDotMgr().Answer(1400, [this] { return HasNewBuilding(); });
  uiMgr().Offer("GuildView"_n, "guild/view",
                [this](clsCompBaseUI& view, const Args&) { FillGuild(view); });
  OfferGoals(
      "GuildWorkView"_n, "公会",
      {"c_self_guild_info", "c_get_guild_info", "c_guild_event_record", "c_funcopen_info",
       "c_guild_wish_request", "c_guild_do_wish_request", "c_guild_show_wish_list",
       "c_guild_wish_donate_records", "c_guild_wish_window_list", "c_guild_rune_lab_times",
       "c_guild_rune_recast", "c_guild_rune_model", "c_guild_rune_model_sure",
       "c_guild_rune_attr_refresh", "c_guild_rune_attr_refresh_sure", "c_guild_rune_get_attr_pos",
       "c_item_new", "c_item_amount", "c_item_del"},
      [this]() -> std::vector<GoalPage> {
        // Checked whenever the pages are built, so a hero without a guild gets a single page that
        // leads to the list of guilds.
        if (OwnGuildUid() == 0) {
          return {{"公会", [] { return std::vector{WayToGuilds("加入公会后，就能捐献和祈愿")}; }}};
        }
        std::vector<GoalPage> pages{{"捐献", [this] { return Donations(); }}};
        if (IsOpen("公会建筑"_n)) pages.push_back({"建筑", [this] { return Buildings(); }});
        if (IsOpen("公会祈愿"_n)) pages.push_back({"祈愿", [] { return guildWishes().List(); }});
        if (IsOpen("符文实验室"_n)) pages.push_back({"符文", [] { return runeLab().List(); }});
        pages.push_back(
            {.name = "记录", .list = [this] { return Events(); }, .none = "还没有记录"});
        return pages;
      },
      [this] {
        if (OwnGuildUid() == 0) return;
        // Takes the present levels as seen, which turns HasNewBuilding off until a further level
        // is finished.
        SeeBuildings();
        for_caller().Send("s_get_guild_info"_n, {OwnGuildUid()});
        if (IsOpen("公会祈愿"_n)) for_caller().Send("s_guild_show_wish_list"_n);
        constexpr int kKept = 60;  // seconds
        // Records younger than a minute are kept: 45 seconds after the last reply nothing is sent,
        // after 61 the first page is asked for again.
        if (WallSince(told.eventsSince) <= kKept) return;
        networkMgr().SendPto("s_get_guild_event_record"_n, {"c_guild_event_record"_n}, {}, {1, 1});
      });
}

int clsGuildDataMgr::LevelOfBuilding(int id) const {
  const auto found = std::ranges::find(told.buildings, id, &Building::BId);
  // A building that the guild does not have counts as level 0, like one that is not built yet.
  return found == told.buildings.end() ? 0 : found->Level;
}

void clsGuildDataMgr::UpdateRecruitTime(double seconds) {
  told.recruitAt = TimeMgr().GetTime() + seconds;
}

void clsGuildDataMgr::UpdateApplyCount(int count) {
  // Never below 0, and the event goes out even if the count is the same as before.
  told.ApplyCount = std::max(count, 0);
  EventMgr().DispatchEvent("GUILD_NEW_APPLY"_n);
}

// The uid is reset last. By then ClearData has put told.ownUid back to 0, so if that change
// reaches NoticeChange, it finds both equal and does not clear a second time.
void clsGuildDataMgr::RemoveGuildData() {
  ForgetGuild();
  SetOwnGuildName("");
  if (clsUserData* const hero = UserMgr().Hero()) hero->SetGuildUid(0);
}

void clsGuildDataMgr::ForgetGuild() {
  // The windows are released before the data that they show is reset.
  ReleaseGuildView();
  ReleaseGuildWorkView();
  ReleaseGuildAdventureView();
  ClearData();
  GuildBossMgr().Clear();
  ForgetSpying();
  // ClearData has set the count to 0 already; this call is for its event, which lets listeners
  // learn of it.
  UpdateApplyCount(0);
  ChatMgr().ClearAllMsgByChannel(CONST()["NAME2CHANNEL_ID"_n]["CHAT_GUILD"_n].Int());
}

// Also while the link was away.
void clsGuildDataMgr::NoticeChange() {
  // An ownUid of 0 means that no guild was noted yet, so what has been told so far is kept. From 0
  // to 7 just notes the 7; from 7 to 9, or from 7 to 0, forgets the old guild first.
  const Value uid = OwnGuildUid();
  if (told.ownUid == uid) return;
  if (told.ownUid != 0) ForgetGuild();
  // After ForgetGuild, which would otherwise wipe the new uid along with the rest of told.
  told.ownUid = uid;
}
