#include "feature/guild/guild.h"

#include <limits>

#include "combat/battle/stage/leave.h"
#include "feature/badge.h"
#include "feature/chat/chat.h"
#include "feature/guild/buildingRow.h"
#include "feature/worn/weaponRows.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "screen/view/views.h"
#include "sim/ownStageFixture.h"
#include "sim/practice/bag.h"
#include "sim/practice/guild/guild.h"
#include "support/tuned.h"

namespace {

class GuildTest : public PracticeTest {
 protected:
  static void Type(Player& player, Vec2 at, const std::string& text) {
    player.Tap(at);
    player.client.host.Inject(input::TextInput{text});
    player.Frames();
  }
  static void Open(Player& player) {
    const Client::Scope there(player.client);
    uiMgr().CloseAllUi();
    ShowGuildView();
    player.Seconds(0.6);
  }
  // As its window does; `reply` is what that waits for.
  static void Ask(Player& player, Name request, Name reply, const std::vector<Value>& fields = {}) {
    const Client::Scope there(player.client);
    networkMgr().SendPto(request, {reply}, {}, fields);
  }
  static Value UidOf(Player& player) {
    const Client::Scope there(player.client);
    return UserMgr().HEROUID;
  }
  // A guild of this player and another one.
  Value FoundWith(Player& mate) {
    Ask(*this, "s_create_guild", "c_create_guild", {"星火", ""});
    Both(1);
    const Value uid = UserMgr().Hero()->GetGuildUid();
    Ask(mate, "s_join_guild", "c_join_guild", {uid});
    Both(1);
    Ask(*this, "s_guild_applicant_oper", "c_guild_applicant_oper", {UidOf(mate), 1});
    Both(1);
    return uid;
  }
  // Of both plates over the players' heads, as a client sees them.
  static auto Plates(Player& player, const std::string& name) {
    return std::ranges::count(player.Texts(), "<" + name + ">");
  }
  static auto Hears(Player& player, const std::string& words) {
    const Client::Scope there(player.client);
    return std::ranges::count(ChatMgr().GetNewest(), Value(words),
                              [](const Table& line) { return line["Msg"]; });
  }

 private:
  const Tuned m_Pause{CONST()["GUILD_CONST"_n], "JOIN_CD_TIME"_n, 0};
};

TEST_F(GuildTest, APositionThatComesByItselfCounts) {
  LogIn("veteran");
  EXPECT_FALSE(GuildDataMgr().MayAccept());
  serverMessages().Handle("c_hero_change_string",
                          {Table::List({Table{{"key", "GuildPosition"}, {"value", "2"}}})});
  EXPECT_TRUE(GuildDataMgr().MayAccept() && !GuildDataMgr().IsHead());
}

TEST_F(GuildTest, OneIsFoundedAnotherPlayerJoinsAndQuitsAgain) {
  LogIn("founder");
  Player& veteran = Join("veteran");
  Player third(loginData().Servers);
  third.TapEnter("third");
  const auto all = [&](int seconds) {
    for (int i = 0; i < seconds; ++i) Both(1), third.Seconds(1);
  };
  all(9);  // the city fills one by one

  Open(*this);
  EXPECT_TRUE(Shows("晨星旅团"));
  Type(*this, {1000, 425}, "星#r火");
  Type(*this, {1000, 500}, "一起走");
  Tap("创建");
  all(1);
  EXPECT_TRUE(uiMgr().IsUiShow("GuildView"));
  EXPECT_THAT(Texts(), testing::IsSupersetOf({"星＃r火", "会长：founder", "人数：1", "一起走"}));

  Open(veteran);
  all(1);
  Type(veteran, {860, 220}, "星#r火");
  veteran.Tap("查找");
  all(1);
  veteran.Tap("申请");
  all(1);
  EXPECT_EQ(GuildDataMgr().GetApplyCount(), 1);
  Open(*this);
  Tap("申请");
  Seconds(0.3);
  Tap("接受");
  all(1);
  EXPECT_EQ(GuildDataMgr().GetApplyCount(), 0);
  EXPECT_TRUE(Shows("人数：2"));
  EXPECT_EQ(Plates(third, "星＃r火"), 2);

  for_caller().Send("s_public_chat", {2, "集合", ""});
  all(1);
  EXPECT_EQ(Hears(third, "集合"), 0);
  EXPECT_EQ(Hears(veteran, "集合"), 1);

  Open(veteran);
  all(1);
  EXPECT_TRUE(veteran.Shows("人数：2"));
  veteran.Tap("退出公会");
  all(1);
  veteran.Tap("确定");
  all(1);
  EXPECT_EQ(Plates(third, "星＃r火"), 1);
  const Client::Scope there(veteran.client);
  EXPECT_FALSE(uiMgr().IsUiShow("GuildView"));
  EXPECT_EQ(UserMgr().Hero()->GetGuildUid(), 0);
  EXPECT_EQ(UserMgr().Hero()->GetGuildName(), "");
  EXPECT_THAT(veteran.errors, IsEmpty());
  EXPECT_THAT(third.errors, IsEmpty());
}

// Whoever was in a fight when it changed.
TEST_F(GuildTest, EveryPlateTellsTheNewNameAndGuild) {
  LogIn("founder");
  Player& veteran = Join("veteran");
  Both(5);
  const auto go = [](Player& player, int StageId) {
    const Client::Scope there(player.client);
    StageId ? for_caller().Send("s_start_chapterstage", {StageId, 0})
            : stage::Leave(stage::LeaveFrom::Exit);
  };
  for (Player* const away : {&veteran, static_cast<Player*>(this)}) {
    const std::string name = away == this ? "远行" : "归来", guild = name + "团";
    go(*away, 100);
    Both(3);
    EXPECT_TRUE(global().Hero);
    networkMgr().SendPto("s_change_role_name", {"c_change_role_name"}, {}, {name});
    networkMgr().SendPto("s_create_guild", {"c_create_guild"}, {}, {guild, ""});
    Both(1);
    go(*away, 0);
    Both(6);
    for (Player* const player : {static_cast<Player*>(this), &veteran}) {
      EXPECT_THAT(player->Present(), Contains(name));
      EXPECT_EQ(Plates(*player, guild), 1);
    }
    networkMgr().SendPto("s_quit_guild", {"c_quit_guild"});
    Both(1);
  }
  networkMgr().SendPto("s_change_role_name", {"c_change_role_name"}, {}, {"相逢"});
  Both(1);
  EXPECT_THAT(Texts(), Contains("相逢"));
  EXPECT_THAT(veteran.Texts(), Contains("相逢"));
  EXPECT_THAT(veteran.errors, IsEmpty());
}

TEST_F(GuildTest, ADeputyAcceptsPeopleUntilHeIsDismissed) {
  LogIn("founder");
  Player& veteran = Join("veteran");
  Player third(loginData().Servers);
  third.TapEnter("third");
  const auto all = [&](int seconds) {
    for (int i = 0; i < seconds; ++i) Both(1), third.Seconds(1);
  };
  all(9);
  const Value uid = FoundWith(veteran);
  Ask(third, "s_join_guild", "c_join_guild", {uid});
  all(1);
  Ask(*this, "s_guild_applicant_oper", "c_guild_applicant_oper", {UidOf(third), 2});
  all(1);
  EXPECT_EQ(Hears(third, "公会星火没有接受你的申请"), 1);
  Ask(third, "s_join_guild", "c_join_guild", {uid});
  all(1);
  Ask(veteran, "s_guild_applicant_oper", "c_guild_applicant_oper", {UidOf(third), 1});
  all(1);
  EXPECT_TRUE(veteran.Shows("只有会长和副会长可以这样做"));

  Open(*this);
  Tap("任命");
  all(1);
  EXPECT_TRUE(Shows("副会长") && Shows("免职"));
  EXPECT_EQ(Hears(veteran, "你成为了公会星火的副会长"), 1);
  Open(veteran);
  all(1);
  veteran.Tap("申请");
  all(1);
  veteran.Tap("接受");
  all(1);
  EXPECT_EQ(Plates(third, "星火"), 3);
  EXPECT_EQ(Hears(third, "公会星火接受了你的申请"), 1);
  for (Player* const next : {&third, &veteran}) {  // each in the place of the other
    Ask(*this, "s_guild_member_oper", "c_guild_member_oper", {UidOf(*next), 1, 2});
    all(1);
  }
  for (Player* const former : {&third, &veteran}) {
    EXPECT_EQ(Hears(*former, "你不再是公会星火的副会长"), 1);
  }

  // Who has gone is no deputy any more when he comes back.
  Ask(*this, "s_guild_member_oper", "c_guild_member_oper", {UidOf(veteran), 2, 0});
  all(1);
  EXPECT_TRUE(veteran.Shows("你已被请出公会"));
  EXPECT_EQ(Plates(third, "星火"), 2);
  Ask(*this, "s_guild_member_oper", "c_guild_member_oper", {UidOf(veteran), 1, 2});
  all(1);
  EXPECT_TRUE(Shows("对方不在你的公会中"));
  Ask(veteran, "s_join_guild", "c_join_guild", {uid});
  all(1);
  Ask(*this, "s_guild_applicant_oper", "c_guild_applicant_oper", {UidOf(veteran), 1});
  all(1);
  EXPECT_TRUE(Shows("任命") && !Shows("免职"));
  Ask(*this, "s_quit_guild", "c_quit_guild");
  all(1);
  EXPECT_EQ(Hears(veteran, "你成为了公会星火的会长"), 1);
  EXPECT_THAT(veteran.errors, IsEmpty());
  EXPECT_THAT(third.errors, IsEmpty());
}

TEST_F(GuildTest, ItsNewNameAndItsEndReachAllMembers) {
  LogIn("founder");
  Player& veteran = Join("veteran");
  Both(5);
  const Value uid = FoundWith(veteran);
  Player third(loginData().Servers);
  third.TapEnter("third");
  for (int i = 0; i < 9; ++i) Both(1), third.Seconds(1);
  Ask(third, "s_join_guild", "c_join_guild", {uid});
  third.Seconds(1);
  Ask(veteran, "s_guild_rename", "c_guild_rename", {"夺权"});
  Ask(veteran, "s_dissolution_guild", "c_dissolution_guild");
  Ask(*this, "s_guild_rename", "c_guild_rename", {"晨星旅团"});  // another has it
  Both(1);
  EXPECT_EQ(Plates(veteran, "星火"), 2);
  Open(veteran);
  Open(*this);
  Type(*this, {440, 494}, "燎原");
  Tap("改名");
  Both(1);
  EXPECT_EQ(Plates(veteran, "燎原"), 2);
  EXPECT_EQ(std::ranges::count(veteran.Texts(), "燎原"), 1);
  Tap("解散");
  Both(1);
  Tap("确定");
  Both(1);
  third.Seconds(1);
  EXPECT_TRUE(veteran.Shows("公会已经解散"));
  EXPECT_EQ(Hears(third, "公会燎原解散了"), 1);
  EXPECT_EQ(Plates(veteran, "燎原"), 0);
  for (Player* const player : {static_cast<Player*>(this), &veteran}) {
    const Client::Scope there(player->client);
    EXPECT_FALSE(uiMgr().IsUiShow("GuildView"));
    EXPECT_EQ(UserMgr().Hero()->GetGuildUid(), 0);
  }
  EXPECT_THAT(veteran.errors, IsEmpty());
}

TEST_F(GuildTest, AnOpenWindowFollowsWhoComesAndGoes) {
  LogIn("founder");
  Player& veteran = Join("veteran");
  const Value uid = FoundWith(veteran);
  for_caller().Send("s_public_chat", {2, "集合", ""});
  Open(*this);
  Ask(veteran, "s_change_role_name", "c_change_role_name", {"远行者"});
  Both(1);
  EXPECT_TRUE(Shows("远行者") && Shows("人数：2"));
  EXPECT_EQ(Hears(veteran, "集合"), 1);
  Ask(veteran, "s_quit_guild", "c_quit_guild");
  Both(1);
  EXPECT_TRUE(Shows("人数：1"));
  EXPECT_EQ(Hears(veteran, "集合"), 0);

  for (const auto& [guild, applies] : {std::pair(uid, 1), {Value(1), 0}}) {  // which takes him in
    Ask(veteran, "s_join_guild", "c_join_guild", {guild});
    Both(1);
    EXPECT_EQ(GuildDataMgr().GetApplyCount(), applies);
  }
}

TEST_F(GuildTest, AGuildWhoseHeadIsAwayTakesInWhoAsks) {
  LogIn("newcomer");
  Open(*this);
  EXPECT_TRUE(Shows("会长旅人  1人"));
  Tap("申请");
  Seconds(1);
  EXPECT_TRUE(uiMgr().IsUiShow("GuildView"));
  EXPECT_THAT(Texts(), testing::IsSupersetOf({"晨星旅团", "会长：旅人", "人数：2", "newcomer"}));
  EXPECT_TRUE(GuildDataMgr().MayAccept() && !GuildDataMgr().IsHead());  // until he comes
  Ask(*this, "s_quit_guild", "c_quit_guild");
  Seconds(1);
  Join("guest");
  Ask(*this, "s_join_guild", "c_join_guild", {1});
  Both(1);
  EXPECT_EQ(UserMgr().Hero()->GetGuildUid(), 0);
  {
    const Client::Scope there(other->client);
    EXPECT_EQ(GuildDataMgr().GetApplyCount(), 1);
  }
  other.reset();  // he leaves without an answer
  Join("newcomer");
  const Client::Scope there(other->client);
  EXPECT_EQ(UserMgr().Hero()->GetGuildUid(), 1);
}

TEST_F(GuildTest, EverybodyDonatesThreeTimesADay) {
  LogIn();
  const double before = UserMgr().Hero()->GetByName("Exploit").Number();
  ShowGuildWorkView();
  Seconds(1);
  for (int i = 0; i < 3; ++i) {
    EXPECT_FALSE(Shows("明天再来"));
    Tap("捐献");
    Seconds(0.5);
    Tap("确定");
    Seconds(0.5);
  }
  EXPECT_TRUE(Shows("明天再来"));
  const double given = UserMgr().Hero()->GetByName("Exploit").Number() - before;
  EXPECT_GT(given, 0);
  Ask(*this, "s_guild_donate", "c_self_guild_info", {1});
  Seconds(1);
  EXPECT_TRUE(Shows("今天已经捐献过3次了"));
  EXPECT_EQ(UserMgr().Hero()->GetByName("Exploit"), before + given);

  uiMgr().CloseAllUi();
  Seconds(61);
  ShowGuildWorkView({"记录"});
  Seconds(1);
  EXPECT_TRUE(Shows("旅人捐献了"));
}

TEST_F(GuildTest, ItsHeadBuildsFromTheFund) {
  LogIn();
  FindGuild(practiceServer(), 1)->GuildCoin = 450;
  ShowGuildWorkView({"建筑"});
  Seconds(1);
  EXPECT_TRUE(Shows("公会资金 450") && Shows("祈愿树 0级"));
  Tap("建造");
  Seconds(1);
  Tap("确定");
  Seconds(1);
  EXPECT_TRUE(Shows("公会资金 250") && Shows("建造中，还需60分钟"));

  // It is finished while he does something else.
  uiMgr().CloseAllUi();
  const auto isMarked = [] { return RedDotMgr().ResultOf(1400) == 1; };
  EXPECT_FALSE(isMarked());
  client.host.time.SetWall(host().time.Wall() + 3601);
  Seconds(70);
  EXPECT_TRUE(isMarked());
  ShowGuildWorkView();
  Seconds(70);
  EXPECT_FALSE(isMarked());
}

// Who gives, gives once, whatever his client has heard of it.
TEST_F(GuildTest, MatesFulfilAWishOfTheDay) {
  constexpr int kFragment = 53001;
  UseCable();
  LogIn("veteran");
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  me.Give(kFragment, 5);
  Ask(*this, "s_join_guild", "c_join_guild", {1});
  Seconds(1);
  Player& mate = Join("guest");
  {
    const Client::Scope there(mate.client);
    ShowGuildWorkView({"祈愿"});
  }
  for (const char* const button : {"祈愿", "许愿"}) {
    Both(1);
    mate.Tap(button);
  }
  Both(1);
  EXPECT_TRUE(mate.Shows("成功发布心愿"));
  EXPECT_TRUE(mate.Shows("明天可以再祈愿"));
  Ask(mate, "s_guild_wish_request", "c_guild_wish_request");
  Both(1);
  EXPECT_TRUE(mate.Shows("今天您已经祈愿过啦！"));

  ShowGuildWorkView({"祈愿"});
  Seconds(1);
  EXPECT_TRUE(Shows("我有5个"));
  me.Give(kFragment, 1);
  Seconds(0.5);
  EXPECT_TRUE(Shows("我有6个"));
  const double tokens = me.Get("ArmorMoney");
  CutAt("c_guild_give_wish", true, [&] { Tap("赠送"); });
  Ask(*this, "s_guild_give_wish", "c_guild_give_wish", {UidOf(mate), kFragment});
  Both(1);
  EXPECT_TRUE(Shows("这个心愿已经完成了"));
  EXPECT_EQ(CountItem(me, kFragment), 5);
  EXPECT_GT(me.Get("ArmorMoney"), tokens);

  // Without a guild no window tells him more, so nothing calls him there.
  const auto hearsOfGifts = [&mate] {
    const Client::Scope there(mate.client);
    return RedDotMgr().ResultOf(85) != 0;
  };
  EXPECT_TRUE(hearsOfGifts());
  Ask(mate, "s_quit_guild", "c_quit_guild");
  Both(1);
  EXPECT_FALSE(hearsOfGifts());
  EXPECT_THAT(mate.errors, IsEmpty());
}

// What has been paid for is there until it is taken.
TEST_F(GuildTest, ItsLabMakesAFineRuneBetter) {
  constexpr int kFine = 49102, kTokens = 1014;
  UseCable();
  LogIn();
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  FindGuild(practiceServer(), 1)->buildings[GuildBuildingRow::kRuneLab].Level = 1;
  me.Give(kFine, 1);
  me.Give(kTokens, 1000);
  ShowGuildWorkView({"符文"});
  Seconds(1);
  const double tokens = me.Get("Exploit");
  const auto power = [] {
    const clsItemData& rune = *bag().GetItemDataById(kFine);
    return PowerOfGains(GainsOfRune(kFine, 0, rune.GetExtraInfo()), 18);
  };
  double before = power();
  const auto press = [&](const char* button) {
    Tap(button);
    Seconds(0.5);
  };
  press("选择");
  press("重铸");
  EXPECT_GT(power(), std::exchange(before, power()));
  press("重铸");
  EXPECT_GE(power(), std::exchange(before, power()));
  CutAt("c_guild_rune_model", true, [&] { Tap("淬炼"); });
  ShowGuildWorkView({"符文"});
  Seconds(1);
  press("选择");
  press("采用");
  EXPECT_GT(power(), before);
  press("置换");
  press("采用");
  EXPECT_FALSE(Shows("采用"));
  EXPECT_EQ(me.Get("Exploit"), tokens - 2 * 60 - 150 - 120);
}

TEST_F(GuildTest, NoLevelOfABuildingIsTooHighToBeCounted) {
  LogIn();
  for (const int id : {GuildBuildingRow::kHall, GuildBuildingRow::kRuneLab}) {
    FindGuild(practiceServer(), 1)->buildings[id].Level = std::numeric_limits<int>::max();
  }
  ShowGuildWorkView({"建筑"});
  Seconds(1);
  EXPECT_TRUE(Shows("1000级") && Shows("已经是最高等级"));
}

TEST_F(GuildTest, NobodyBecomesItsHeadByHisName) {
  LogIn("newcomer");
  for_caller().Send("s_join_guild", {1});
  networkMgr().SendPto("s_change_role_name", {"c_change_role_name"}, {}, {"旅人"});
  Seconds(1);
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  me.role.Set("GuildUid", 1);
  networkMgr().SendPto("s_guild_modify_notice", {"c_guild_modify_notice"}, {}, {"我说了算"});
  Seconds(1);
  EXPECT_TRUE(Shows("只有会长可以这样做"));
}

TEST_F(GuildTest, AllOfItsMembersShow) {
  LogIn();
  const Value guild = UserMgr().Hero()->GetGuildUid();
  for (int i = 1; i <= 150; ++i) {
    const std::string name = "member" + std::to_string(i);
    practiceServer().Accounts()[name].role =
        Table{{"Uid", 5'000'000 + i}, {"Name", name}, {"GuildUid", guild}};
  }
  Open(*this);
  Seconds(1);
  EXPECT_TRUE(Shows("人数：151"));
  const Lines texts = Texts();
  EXPECT_EQ(std::ranges::count_if(
                texts, [](const std::string& text) { return text.starts_with("member"); }),
            150);
}

TEST_F(GuildTest, ItsHeadChangesTheNotice) {
  LogIn();
  Open(*this);
  EXPECT_TRUE(Shows("欢迎每一位赶路的人"));
  Type(*this, {440, 494}, "今晚八点集合");
  Tap("改宣言");
  Seconds(1);
  EXPECT_TRUE(Shows("今晚八点集合"));
  Tap("退出公会");
  Seconds(1);
  Tap("确定");
  Seconds(1);
  EXPECT_FALSE(uiMgr().IsUiShow("GuildView"));
}

TEST_F(GuildTest, ItsHeadMayTakeAnotherNameButNobodyElses) {
  LogIn("founder");
  Player& veteran = Join("veteran");
  Both(3);
  networkMgr().SendPto("s_create_guild", {"c_create_guild"}, {}, {"星火", ""});
  Both(1);
  for (const char* const name : {"远行者", "老兵"}) {
    networkMgr().SendPto("s_change_role_name", {"c_change_role_name"}, {}, {name});
    Both(1);
  }
  Open(*this);
  EXPECT_TRUE(Shows("会长：远行者") && Shows("改宣言"));
  EXPECT_THAT(veteran.errors, IsEmpty());
}

TEST_F(GuildTest, ABadNameIsRefused) {
  LogIn("founder");
  Open(*this);
  for (const char* const name : {"星", "晨星旅团"}) {
    networkMgr().SendPto("s_create_guild", {"c_create_guild"}, {}, {name, ""});
    Seconds(1);
    EXPECT_TRUE(UserMgr().Hero()->GetGuildName().empty()) << name;
  }
}

TEST_F(GuildTest, TheBossOfAGuildIsBetterThanItsKind) {
  LogIn();
  serverMessages().Handle("c_guild_get_boss", {1, 2, 3, "500", 1, 0, 0, 1, 1});
  EXPECT_EQ(guildBoss().GetBossId(), 12010);
  EXPECT_EQ(guildBoss().GetBossExtra()[1][2], 1100);
  serverMessages().Handle("c_guild_get_boss", {1, 99, 3, "500", 1, 0, 0, 1, 1});
  EXPECT_EQ(guildBoss().GetBossId(), 0);
}

using GuildDuelTest = StageRulesTest;

TEST_F(GuildDuelTest, TheHeroMeetsWhomItsGuildSpiesOn) {
  WriteStages("[900] = own + { StageType = " + std::to_string(STAGE_GUILD_PVP_TYPE) + " }");
  LogIn();
  const Table hero{{"Name", "远山"}, {"Level", 9}, {"MLevel", 9}, {"UseMid", 35016}};
  const Table companion{{"Id", 35016}, {"MLevel", 9}};
  serverMessages().Handle("c_get_player_arenainfo",
                          {-1, -1, hero, 0, 0, Table::List({companion}), Table(), Table(), Table(),
                           Table(), 0, Table(), Table(), Table(), Table()});
  EnterStage(kOwnStage);
  EXPECT_TRUE(Shows("Lv9 远山"));
  EXPECT_THAT(Present(), Contains("远山"));
}

}  // namespace
