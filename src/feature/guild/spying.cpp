// The window of a guild's spying: its targets of the week, their pot, and the last duels.

#include "feature/guild/spying.h"

#include "base/client.h"
#include "base/messages.h"
#include "base/row/rowReader.h"
#include "base/userHub.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/goals.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/lineUp.h"
#include "feature/guild/guild.h"
#include "feature/guild/spyingRow.h"
#include "record/sheetRows.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/views.h"
#include "screen/widget/fontStyle.h"

const RowTable<SpiedGuildRow> SpiedGuildRow::kTable("setting/guild_cfg", "SPY");

void SpiedGuildRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Name, Level, Fighting, Guards);
  in.CheckAs<std::vector<std::vector<Id<MercenarySheetRow>>>>({"Guards"});
  if (Guards.size() != kGuards) in.Complain("has too few guards, or too many");
}

namespace {

constexpr const char* kSpyNotice = "NOTICEKEY_GUILD_SPY";

struct Spying : Module {
  void ClearData() override { told = {}; }

  struct {
    bool IsChairman = false, OpenGuild = false;  // its targets are chosen
    int ChallengeTime = 0;                       // duels that are left today
    Table CanFightGuilds, GuildInfoList;         // the targets; those on offer
    std::map<int, std::string> guards;           // by the place of the target
    int Contribution = 0, ContributionRank = 0;  // duels that the hero has won
    int UnBreakGuildNum = 0;
    int pot = SpiedGuildRow::kClosed;
    Table BaseReward, RandonReward, RankList, PersonList, GuildList;
  } told;
};
Spying& spying() { return Client::Current().Get<Spying>(); }

std::string NameIn(const Value& record, Name field) { return PlainText(record[field].ToText()); }

std::vector<Goal> SpyOffers() {
  const auto& told = spying().told;
  std::vector<Goal> goals{
      {.text = told.IsChairman ? text::Format("选定本周的%d个目标", {SpiedGuildRow::kTargets})
                               : "等待会长选定本周的目标",
       .note = "周二5点自动选定"}};
  for (const auto& [place, guild] : told.GuildInfoList) {
    const bool isChosen = guild["Status"_n] == 1;
    goals.push_back(
        {.text = NameIn(guild, "GuildName"_n),
         .state = isChosen          ? Goal::kTaken
                  : told.IsChairman ? Goal::kReady
                                    : Goal::kOpen,
         .claim = Claims("s_guild_pvp_choose", {guild["GuildUid"_n]}, "c_return_guild_data"),
         .action = "选定",
         .done = "已选定",
         .isQuiet = true,
         .note = text::Format("守卫战力%d", {guild["Fighting"_n]})});
  }
  return goals;
}

std::string Guards(int target) {
  const auto found = spying().told.guards.find(target);
  return found == spying().told.guards.end() ? "" : found->second;
}

std::vector<Goal> SpyTargets() {
  const auto& told = spying().told;
  if (OwnGuildUid() == 0) {
    return {WayToGuilds("加入公会后，就能与成员一起刺探")};
  }
  if (!told.OpenGuild) return SpyOffers();
  std::vector<Goal> goals{
      {.text = text::Format("今日剩余%d次", {told.ChallengeTime}), .note = "受伤的伙伴明天恢复"}};
  for (const auto& [place, guild] : told.CanFightGuilds) {
    const int fallen = guild["Status"_n].Int();
    const bool isBroken = fallen >= SpiedGuildRow::kGuards;
    goals.push_back({.text = NameIn(guild, "GuildName"_n),
                     .have = 1.0 * fallen,
                     .need = SpiedGuildRow::kGuards,
                     .state = told.ChallengeTime > 0 && !isBroken ? Goal::kReady : Goal::kTaken,
                     .claim =
                         [uid = guild["GuildUid"_n]] {
                           ChooseLineUp(SpiedGuildRow::kStage, "s_guild_pvp_fight"_n, {uid});
                         },
                     .action = "刺探",
                     .done = isBroken ? "已攻破" : "明天再来",
                     .isQuiet = true,
                     .note = "守卫战力" + guild["Fighting"_n].ToText() + Guards(place.Int())});
  }
  return goals;
}

std::vector<Goal> SpyPot() {
  const auto& told = spying().told;
  std::vector<Goal> goals{
      {.text = text::Format("我击败守卫%d次", {told.Contribution}) +
               (told.ContributionRank ? text::Format("   第%d名", {told.ContributionRank}) : ""),
       .rewards = RewardsOf(told.BaseReward),
       .state = told.pot == SpiedGuildRow::kFull      ? Goal::kReady
                : told.pot == SpiedGuildRow::kEmptied ? Goal::kTaken
                                                      : Goal::kOpen,
       .claim = Claims("s_guild_pvp_get_bonus", {}, "c_guild_pvp_open_recond_reward"),
       .note = "攻破全部目标后，参战者可领取；否则周一以邮件发放"},
      {.text = "击败守卫最多的成员",
       .rewards = RewardsOf(told.RandonReward),
       .note = "攻破全部目标时评出"}};
  for (const auto& [place, rank] : told.RankList) {
    goals.push_back({.text = text::Format("%d  %s", {rank["index"_n], NameIn(rank, "Name"_n)}),
                     .note = text::Format("击败守卫%d次", {rank["Hurt"_n]})});
  }
  return goals;
}

std::vector<Goal> SpyReports() {
  const auto& told = spying().told;
  std::vector<Goal> goals;
  for (const auto& [place, person] : told.PersonList) {
    const Value& guild = told.GuildList[place];
    goals.push_back({.text = text::Format("%s  对  %s",
                                          {NameIn(person, "Name"_n), NameIn(guild, "GuildName"_n)}),
                     .note = guild["Status"_n] == 1 ? "胜利" : "失败"});
  }
  return goals;
}

// It calls those who can still do something.
void UpdateSpyNotice() {
  const auto& told = spying().told;
  if (told.UnBreakGuildNum == 0 || told.ChallengeTime == 0) {
    return SceneUnitMgr().RemoveNoticeUnit(kSpyNotice);
  }
  SceneUnitMgr().AddNoticeUnit(kSpyNotice, {.IconRes = "公会刺探_快捷入口",
                                            .name = "公会刺探",
                                            .Callback = [] { ShowGuildSpyMainView(); }});
}

}  // namespace

void ForgetSpying() {
  spying().ClearData();
  SceneUnitMgr().RemoveNoticeUnit(kSpyNotice);
  ReleaseGuildSpyMainView();
}

void AddGuildSpying(Client& client) {
  auto& told = client.Add<Spying>().told;
  KEEP(c_return_guild_data, told.IsChairman, told.OpenGuild, std::ignore, told.ChallengeTime,
       std::ignore, std::ignore, told.CanFightGuilds);
  KEEP(c_return_sixguild_tochoose, told.GuildInfoList);
  for_maker().Install("c_guild_pvp_get_zhenrong", [&told](int GuildOrder, const Table& ZhenRong) {
    std::string& names = told.guards[GuildOrder];
    names.clear();
    for (const auto& [place, companion] : ZhenRong) {
      names += "  " + NameOfCompanion(companion["Uid"_n].Int());
    }
  });
  KEEP(c_guild_pvp_open_jackpot_pannel, told.Contribution, told.ContributionRank, std::ignore,
       told.BaseReward, told.RandonReward);
  KEEP(c_guild_pvp_get_contribution_rank, told.RankList);
  KEEP(c_return_guildpvp_reprot, std::ignore, told.PersonList, told.GuildList);
  for_maker().Install("c_return_guildpvp_front_message_info",
                      [&told](int UnBreakGuildNum, int ButtonStatus) {
                        told.UnBreakGuildNum = UnBreakGuildNum;
                        told.pot = ButtonStatus;
                        UpdateSpyNotice();
                      });
  for_maker().Install("c_guild_pvp_open_recond_reward", [](const Table& RecondRewardInfo) {
    AddRewardPopup(RewardsOf(RecondRewardInfo));
  });
  // Back in the city this window opens again, as no other waits there.
  UserHub().AddEvent("spying", {"c_guild_pvp_fight"}, [](const Raised&) {
    ReleaseGuildView(true);
    UserHub().DispatchEvent("NeedShowView"_n, {"GuildSpyMainView"});
  });
  RedDotMgr().Answer(329, [&told] { return told.pot == SpiedGuildRow::kFull; });
  OfferGoals("GuildSpyMainView"_n, "公会刺探",
             {"c_return_guild_data", "c_return_guildpvp_front_message_info"},
             []() -> std::vector<GoalPage> {
               return {{"目标", SpyTargets},
                       {"奖池", SpyPot},
                       {.name = "战报", .list = SpyReports, .none = "还没有战报"}};
             });
}
