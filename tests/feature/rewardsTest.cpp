#include "base/eventMgr.h"
#include "base/timeMgr.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stageRow.h"
#include "feature/activity/activityRows.h"
#include "feature/activity/returning.h"
#include "feature/activity/schedule.h"
#include "feature/activity/sevenDay.h"
#include "feature/badge.h"
#include "feature/pay/orders.h"
#include "host/gui/list.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "screen/view/views.h"
#include "sim/practice/account.h"
#include "sim/practice/activity/goals.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/practiceFixture.h"
#include "support/tuned.h"

namespace {

class RewardsTest : public PracticeTest {
 protected:
  void Open(Name view, std::initializer_list<Value> params = {}) {
    uiMgr().Show(view, params);
    Seconds(0.5);
  }
  // Presses it and closes the frame that shows what was won.
  void Take(const std::string& button) {
    Tap(button);
    Seconds(1);
    EXPECT_TRUE(Shows("获得物品"));
    while (Shows("获得物品")) {
      Tap("获得物品");
      Seconds(0.5);
    }
  }
  Account& Me() { return *practiceServer().Find(UserMgr().HEROUID); }
};

TEST_F(RewardsTest, LoginDaysSigningInGoalsAndOffersPayWhatTheirRowsSay) {
  constexpr int kTwoDays = 2 * 24 * 60 * 60;
  client.host.time.SetWall(client.host.time.Wall() + kTwoDays);
  LogIn();
  const clsUserData& hero = *UserMgr().Hero();
  double money = hero.GetMoney(), gold = hero.GetGold();
  Open("AddLoginRewardView");
  Take("领取");         // of the sixth day, the last that has come
  Tap(Vec2{1220, 60});  // a picture tells of the seventh
  Seconds(1);
  EXPECT_EQ(hero.GetMoney(), money += 15000);
  EXPECT_EQ(hero.GetGold(), gold += 120);
  EXPECT_TRUE(sevenDay().IsGetRewardByDay(6));

  Open("WelfareView");
  Take("签到");
  EXPECT_EQ(hero.GetMoney(), money += 10000);  // doubled from VIP 1 on

  constexpr int kOtherBond = 122;
  Taken(Me(), "achievement").insert(kOtherBond);  // or its button would lie below the list
  Me().server.Raise(Me(), GoalsMoved{});
  Open("AchievementView");
  Take("领取");  // for a bond of his companions
  EXPECT_EQ(hero.GetMoney(), money += 1500);
  EXPECT_TRUE(Shows("3名伙伴进阶到1阶"));
  Take("领取");
  EXPECT_EQ(hero.GetGold(), gold += 10);
  EXPECT_TRUE(Shows("3名伙伴进阶到2阶"));

  Open("SevenActivityView", {"第2天"});
  Take("领取");
  EXPECT_EQ(hero.GetGold(), gold += 10);
  EXPECT_EQ(hero.GetMoney(), money += 5000);

  auto& view = dynamic_cast<clsCompBaseUI&>(*GetObjSevenActivityView());
  const auto& pages = view.Rows("Pages");
  EXPECT_TRUE(pages[0]->Comp("Mark").IsVisible());
  EXPECT_FALSE(pages[pages.size() - 2]->Comp("Mark").IsVisible());  // offers call nobody
  Tap("每日特惠");
  const double held = bag().GetItemAmountByItemId(45024);
  Tap("购买");
  Take("确定");
  EXPECT_EQ(hero.GetGold(), gold -= 400);
  EXPECT_TRUE(Shows("已购买"));
  EXPECT_EQ(bag().GetItemAmountByItemId(45024), held + 10);
  const auto isSold = [this] { return Shows("已购买") && Shows("剩余2099份"); };
  EXPECT_TRUE(isSold());
  client.host.dev.CloseSocket();  // all is told anew
  Seconds(5);
  Open("SevenActivityView", {"每日特惠"});
  EXPECT_TRUE(isSold());
}

TEST_F(RewardsTest, AMissedDayIsSignedForLaterAndSharingBringsMore) {
  client.host.time.SetWall(client.host.time.Wall() + 2 * 24 * 60 * 60);  // the 17th of the month
  LogIn();
  const clsUserData& hero = *UserMgr().Hero();
  Open("WelfareView", {"每日签到"});
  Take("领取");  // for who has finished the tutorial
  EXPECT_FALSE(Shows("补签"));
  Take("签到");
  double gold = hero.GetGold();
  for (int left = 3; left > 0; --left) {
    EXPECT_TRUE(Shows("本月还可补签" + std::to_string(left) + "天"));
    Tap("补签");
    Seconds(0.3);
    Take("确定");
  }
  EXPECT_FALSE(Shows("补签"));
  constexpr int kPrices = 3 * 20, kThirdDay = 50, kTwoDaysInAll = 100;
  EXPECT_EQ(hero.GetGold(), gold += kThirdDay + kTwoDaysInAll - kPrices);
  Take("分享");
  EXPECT_EQ(hero.GetGold(), gold + 50);
  EXPECT_THAT(Texts(), Not(Contains("分享")));
}

TEST_F(RewardsTest, AnotherPageBeginsAtItsTop) {
  LogIn();
  Open("AchievementView", {"战队"});
  auto& view = dynamic_cast<clsCompBaseUI&>(*GetObjAchievementView());
  List& list = view.Comp<List>("List");
  const auto place = [&list] { return -list.Container()->GetPosition().y; };
  list.Scroll(-100);
  Take("领取");
  EXPECT_EQ(place(), 100);
  Tap("伙伴收集");
  EXPECT_EQ(place(), 0);
}

constexpr int kDay = 24 * 60 * 60, kFestivalBegins = 7 * kDay;

TEST_F(RewardsTest, OneClaimFollowsAnother) {
  client.host.time.SetWall(client.host.time.Wall() + kFestivalBegins);
  LogIn();
  for (const auto& [view, page] :
       {std::pair("FestivalActivity", ""), {"WelfareView", "目标奖励"}}) {
    Open(view, {page});
    const auto left = [this] { return std::ranges::count(Texts(), "领取"); };
    for (auto before = left(); before > 1; --before) {
      Take("领取");
      EXPECT_EQ(left(), before - 1) << view;
    }
  }
}

TEST_F(RewardsTest, ADayThatBeginsBringsItsRewards) {
  client.host.time.SetWall(client.host.time.Wall() + kFestivalBegins);
  const auto calls = [](bool on) {
    const auto isSo = [=](int badge) { return RedDotMgr().ResultOf(badge) == on; };
    return std::ranges::all_of(std::array{210, 230, 327},
                               isSo);  // logins, signing in, the festival
  };
  LogIn("newcomer");
  for_caller().Send("s_total_login_get_reward", {1});
  for_caller().Send("s_sign");
  for_caller().Send("s_get_tips_packet");
  for_caller().Send("s_festival_achieve_get_reward", {1});
  Seconds(1);
  EXPECT_TRUE(calls(false));
  client.host.time.SetWall(client.host.time.Wall() + kDay);
  Seconds(1);
  EXPECT_TRUE(calls(true));
}

TEST_F(RewardsTest, AWinMovesTheGoalsThatCountIt) {
  LogIn();
  for (const int stage : {101, 40101}) {
    practiceServer().Raise(Me(), StageWon{StageRow::kTable.At(stage), 3});
  }
  Seconds(0.5);
  Open("AchievementView", {"冒险"});
  EXPECT_TRUE(Shows("通关试炼、圣地、秘境等50次") && Shows("1/50"));
  EXPECT_TRUE(Shows("在主线关卡获得50颗星"));
  EXPECT_FALSE(Shows("在主线关卡获得300颗星"));  // there are fewer
  Open("WelfareView", {"目标奖励"});
  EXPECT_TRUE(Shows("通关主线关卡 1/10"));
}

TEST_F(RewardsTest, AGoalBehindOneThatIsOutOfReachShows) {
  std::string table = *client.host.files.Read("script/setting/achieve_cfg.cfg");
  table.insert(table.find("[601] ="), "[506] = stars(1) + money(1), ");
  Write("achieve_cfg", table);
  LogIn();
  Open("AchievementView", {"冒险"});
  EXPECT_TRUE(Shows("在主线关卡获得1颗星"));
}

TEST_F(RewardsTest, InTheSecondWeekDrawnRelicsAndLostDuelsCount) {
  constexpr int kWeek = 7 * 24 * 60 * 60;
  client.host.time.SetWall(client.host.time.Wall() + kWeek);
  LogIn();
  for_caller().Send("s_lottery_gene", {1});
  practiceServer().Raise(Me(), DuelOver{StageRow::kTable.At(109), false});
  Seconds(0.5);
  Open("WelfareView", {"目标奖励"});
  EXPECT_TRUE(Shows("圣物神赐次数 1/5"));
  EXPECT_TRUE(Shows("竞技场次数 1/5"));
}

TEST_F(RewardsTest, TargetsOfTheNextRunBeginAnew) {
  LogIn();
  Open("WelfareView", {"目标奖励"});
  Take("领取");
  for_caller().Send("s_lottery_gene", {1});
  Seconds(0.5);
  serverMessages().Handle("c_close_connection", {"已注销"});
  Seconds(1);
  constexpr int kWeek = 7 * 24 * 60 * 60;
  client.host.time.SetWall(client.host.time.Wall() + kWeek);
  LogIn();
  Open("WelfareView", {"目标奖励"});
  EXPECT_TRUE(Shows("圣物神赐次数 0/5"));
  EXPECT_FALSE(Shows("已领取"));
}

TEST_F(RewardsTest, AGoalSaysWhenItsWayOpens) {
  LogIn("newcomer");
  Open("SevenActivityView", {"第1天"});
  EXPECT_TRUE(Shows("12级开放"));  // the ruins
}

TEST_F(RewardsTest, DaysInARowAreThoseOfTheEvent) {
  constexpr int kWeek = 7 * 24 * 60 * 60;
  std::string table = *client.host.files.Read("script/setting/activity/activity_control_cfg.cfg");
  Write("activity/activity_control_cfg",
        table.replace(table.find("activity(7, 10,"), 15, "activity(7, 11,"));
  LogIn();  // for the sixth day in a row
  serverMessages().Handle("c_close_connection", {"已注销"});
  Seconds(1);
  client.host.time.SetWall(client.host.time.Wall() + kWeek);
  LogIn();
  Open("WelfareView", {"目标奖励"});
  EXPECT_TRUE(Shows("连续登录天数 1/2"));
}

TEST_F(RewardsTest, TheHolidaysEditionCountsTheRelicsThatAreWorn) {
  constexpr int kFiveDays = 5 * 24 * 60 * 60;
  std::string table = *client.host.files.Read("script/setting/activity/activity_control_cfg.cfg");
  Write("activity/activity_control_cfg",
        table.replace(table.find("activity(9, 1,"), 14, "activity(9, 2,"));
  client.host.time.SetWall(client.host.time.Wall() + kFiveDays);
  LogIn();
  Open("SevenActivityView", {"第6天"});
  EXPECT_TRUE(Shows("集齐第1个星系的四件圣物"));
  EXPECT_FALSE(Shows("领取"));
  for (int piece = 20111; piece <= 20141; piece += 10) {
    for_caller().Send("s_equip_use", {bag().GetItemDataById(piece)->GetUid()});
  }
  Seconds(0.5);
  EXPECT_TRUE(Shows("领取"));
}

TEST_F(RewardsTest, AQuestAndAGuildCountAndWhatIsOutOfReachIsNotListed) {
  client.host.time.SetWall(client.host.time.Wall() + 6 * kDay);
  LogIn("newcomer");
  Open("SevenActivityView", {"第1天"});
  EXPECT_TRUE(Shows("完成1个主线任务"));
  EXPECT_FALSE(Shows("领取"));
  EXPECT_TRUE(Shows("通关精英1-5"));
  EXPECT_TRUE(Shows("通关主线1-9"));
  EXPECT_TRUE(Shows("通关主线7-10"));
  EXPECT_TRUE(Shows("完成21个主线任务"));
  Tap("第7天");
  EXPECT_TRUE(Shows("镶嵌2枚金色符文"));
  EXPECT_TRUE(Shows("镶嵌1枚变异的金色符文"));
  uiMgr().CloseAllUi();
  for_caller().Send("s_task_accept", {10000});
  for_caller().Send("s_task_chat", {10000, 1014});
  for_caller().Send("s_task_submit", {10000});
  Seconds(1);
  Open("SevenActivityView", {"第1天"});
  EXPECT_TRUE(Shows("领取"));

  Open("AchievementView", {"其他"});
  EXPECT_FALSE(Shows("领取"));
  for_caller().Send("s_create_guild", {"远行", ""});
  Seconds(0.5);
  EXPECT_TRUE(Shows("领取"));
}

TEST_F(RewardsTest, WhatTheEventPaysIsShownForHalfAMinute) {
  LogIn();
  serverMessages().Handle("c_seven_act_exchange", {1});
  Seconds(29);
  EXPECT_TRUE(Shows("获得物品"));
  Seconds(2);
  EXPECT_FALSE(Shows("获得物品"));
}

TEST_F(RewardsTest, OnlyOneMeansYes) {
  for (const int flag : {0, 1, 2}) {
    serverMessages().Handle("c_first_recharge", {flag, 0});
    serverMessages().Handle("c_act_palyer_return_base_msg", {flag, 0, "", 0});
    EXPECT_EQ(orders().GetFristRecharge(), flag == 1);
    EXPECT_EQ(returning().GetIsReturner(), flag == 1);
  }
}

TEST_F(RewardsTest, AnEarnedTitleIsWornByWhoHasNone) {
  LogIn();
  Me().Set("UsedHonorId", -1);
  Me().Set("Level", 50);
  practiceServer().Raise(Me(), LevelRose{18, 50});
  Seconds(0.5);
  EXPECT_TRUE(Shows("百战之士"));
  Me().Set("Level", 80);
  practiceServer().Raise(Me(), LevelRose{50, 80});
  Seconds(0.5);
  EXPECT_TRUE(Shows("百战之士"));
  Join("newcomer");
  Both(2);  // people come one by one
  EXPECT_TRUE(other->Shows("百战之士"));
}

TEST_F(RewardsTest, OfSeveralTimesOfOneKindTheRunningOneCountsAndThenTheNext) {
  LogIn();
  const auto tell = [](std::initializer_list<std::pair<double, double>> times) {
    Table windows;
    for (const auto& [begin, end] : times) {
      const double now = TimeMgr().GetTime();
      windows.Push(Table{{"Sort", int{Schedule::kCampBattle}},
                         {"ID", windows.Size() + 1},
                         {"BeginTime", now + begin},
                         {"EndTime", now + end}});
    }
    serverMessages().Handle("c_activity_control_list", {windows});
    return schedule().GetActivityDataBySort(Schedule::kCampBattle);
  };
  EXPECT_EQ(tell({{900, 999}, {-99, -9}, {-9, 60}, {300, 400}})->ID, 3);
  EXPECT_TRUE(schedule().IsCheckActivityStatusById(Schedule::kCampBattle));
  EXPECT_EQ(tell({{900, 999}, {-99, -9}, {-90, -60}, {300, 400}})->ID, 4);
  EXPECT_FALSE(schedule().IsCheckActivityStatusById(Schedule::kCampBattle));
  EXPECT_EQ(tell({{-99, -9}}), nullptr);
}

double June(int day, int hour, int minute) {
  std::tm date{};
  date.tm_year = 126;
  date.tm_mon = 5;
  date.tm_mday = day;
  date.tm_hour = hour;
  date.tm_min = minute;
  return static_cast<double>(host().time.FromLocal(date));
}

// At five, while the player looks on.
TEST_F(RewardsTest, ANewDayGivesBackWhatTheLastOneHasTaken) {
  std::tm date = host().time.Local(host().time.Wall());
  std::tie(date.tm_hour, date.tm_min, date.tm_sec) = std::tuple(4, 58, 0);
  client.host.time.SetWall(host().time.FromLocal(date));
  LogIn();
  Join("veteran");
  const Value uid = UserMgr().HEROUID, friendUid = [this] {
    const Client::Scope there(other->client);
    return UserMgr().HEROUID;
  }();
  for_caller().Send("s_friend_apply", {friendUid});
  Both(1);
  {
    const Client::Scope there(other->client);
    for_caller().Send("s_friend_accept", {uid});
  }
  Both(1);
  for_caller().Send("s_friend_gift_friship", {friendUid});
  Open("FriendMainView");
  Tap("好友");
  EXPECT_FALSE(Shows("赠送"));
  uiMgr().CloseAllUi();

  for_caller().Send("s_get_arena_data");
  Seconds(0.5);
  for_caller().Send("s_arena_fight", {1, 14});
  ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && !loading().IsLoading(); }));
  stage::EndDuel(false);
  Seconds(3);
  stage::Leave(stage::LeaveFrom::Result);
  ASSERT_TRUE(Until([] { return uiMgr().IsUiShow("AthleticsView"); }));
  Seconds(0.5);
  Take("领取");
  EXPECT_TRUE(Shows("已领取") && Shows("剩余挑战：9次"));
  Seconds(120);
  EXPECT_TRUE(Shows("剩余挑战：10次"));
  EXPECT_FALSE(Shows("已领取"));
  uiMgr().CloseAllUi();
  Open("FriendMainView");
  EXPECT_TRUE(Shows("赠送"));
}

constexpr int kWeekend = 100157, kSevenDays = 100111;  // activities

TEST_F(RewardsTest, ANewDayReachesAnOpenWindowAndAfterAFightTheBadge) {
  constexpr int kCanSign = 230;
  std::tm date = host().time.Local(host().time.Wall());
  std::tie(date.tm_hour, date.tm_min, date.tm_sec) = std::tuple(4, 59, 0);
  client.host.time.SetWall(host().time.FromLocal(date));
  LogIn();
  Open("WelfareView");
  Take("签到");
  EXPECT_THAT(Texts(), Not(Contains("签到")));
  Seconds(60);
  EXPECT_THAT(Texts(), Contains("签到"));

  Take("签到");
  Take("领取");  // for who has finished the tutorial
  uiMgr().CloseAllUi();
  Seconds(3);
  EXPECT_EQ(RedDotMgr().ResultOf(kCanSign), 0);
  for_caller().Send("s_start_chapterstage"_n, {100, 0});
  ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && !loading().IsLoading(); }));
  serverMessages().Handle("c_send_time", {"System", 0, TimeMgr().GetTime() + 24 * 60 * 60});
  stage::Leave(stage::LeaveFrom::Exit);
  ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  Seconds(3);
  EXPECT_EQ(RedDotMgr().ResultOf(kCanSign), 1);
}

// Sunday is the first day that the C library counts.
TEST_F(RewardsTest, WindowsOpenAndCloseAtFive) {
  const double opened = June(3, 12, 0);  // a Wednesday
  const auto isOpen = [&](int id, double now) {
    const ActivityRow::Window window = ActivityRow::kTable.At(id).At(now, opened);
    return window.begin <= now && now <= window.end;
  };
  for (const int week : {0, 7, 14}) {
    EXPECT_FALSE(isOpen(kWeekend, June(6 + week, 4, 59)));
    EXPECT_TRUE(isOpen(kWeekend, June(6 + week, 5, 0)));
    EXPECT_TRUE(isOpen(kWeekend, June(8 + week, 4, 59)));
    EXPECT_FALSE(isOpen(kWeekend, June(8 + week, 5, 0)));
  }
  EXPECT_TRUE(isOpen(kSevenDays, June(10, 4, 59)));
  EXPECT_FALSE(isOpen(kSevenDays, June(10, 5, 0)));
}

TEST(PracticeEventTest, BeginsWithItsFirstDayAtAnyHour) {
  for (const int hour : {1, 13}) {
    WholeClient fresh;
    const Client::Scope there(fresh.client);
    const double now = June(10, hour, 0);
    fresh.client.host.time.SetWall(static_cast<std::int64_t>(now));
    practiceServer().Listen();
    const double opened = practiceServer().OpenTime();
    const double begin = ActivityRow::kTable.At(kSevenDays).At(now, opened).begin;
    EXPECT_EQ(std::floor((now - begin) / 86400), 0) << hour;
  }
}

// ---- What opens by itself

struct Pushed {
  int level;
  double discountEnds;       // in so many seconds
  Vec2 button;               // that closes the first panel
  const char *first, *next;  // null = no panel opens at all
};

void PrintTo(const Pushed& pushed, std::ostream* out) { *out << "level " << pushed.level; }

constexpr Vec2 kKnow{640, 500}, kCross{950, 190};

class LoginPushTest : public PracticeTest, public testing::WithParamInterface<Pushed> {
 protected:
  // On the third day there is a ranking, too.
  LoginPushTest() { client.host.time.SetWall(client.host.time.Wall() + 2 * 24 * 60 * 60); }

  void ComeToTheCity(int level, double discountEnds, bool hasPaid = true) {
    TapEnter("newcomer");
    Account* account = nullptr;
    ASSERT_TRUE(Until([&] { return (account = practiceServer().Find("newcomer")); }));
    account->role.Set("Level", level);
    ASSERT_TRUE(Until([] { return schedule().GetActivityDataBySort(Schedule::kSevenDays); }));
    const double now = TimeMgr().GetTime();
    const Table discount{{"Sort", int{Schedule::kTenDraw}},
                         {"BeginTime", now - 99},
                         {"EndTime", now + discountEnds}};
    serverMessages().Handle("c_activity_control_list", {Table::List({discount})});
    ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
    serverMessages().Handle("c_first_recharge", {hasPaid ? 1 : 0, 0});
    Seconds(1);
  }
};

TEST_P(LoginPushTest, PanelsOpenOneByOneFromLevelFiveOn) {
  const auto [level, discountEnds, button, first, next] = GetParam();
  ComeToTheCity(level, discountEnds);
  EXPECT_EQ(Shows("知道了"), first != nullptr);
  if (!first) return;
  EXPECT_TRUE(Shows(first));
  Tap(button);
  Seconds(0.5);
  EXPECT_TRUE(Shows(next));
  EXPECT_EQ(uiMgr().IsUiShow("WelfareView"), button == kCross);
}

// After the cross only the daily welfare comes.
INSTANTIATE_TEST_SUITE_P(Levels, LoginPushTest,
                         testing::Values(Pushed{4, 60},
                                         Pushed{5, -9, kKnow, "登录有礼", "累计充值"},
                                         Pushed{5, 60, kKnow, "招生折扣", "登录有礼"},
                                         Pushed{5, -9, kCross, "登录有礼", "每日签到"}));

using WelfarePushTest = LoginPushTest;

TEST_F(WelfarePushTest, AFirstWinIsFollowedByAPanelForWhoNeverPaid) {
  const Tuned pushed(CONST()["OTHER_CONST"_n], "FIRST_CHARGE_PUSHED_STAGE"_n, Table::List({101}));
  ComeToTheCity(4, -9);
  const auto win = [this](int StageId) {
    EventMgr().DispatchEvent("STAGE_PASS_FIRST"_n, {StageId});
    Seconds(0.5);
    return Shows("首充特权");
  };
  EXPECT_FALSE(win(102));
  EXPECT_TRUE(win(101));
  EXPECT_TRUE(Shows("去充值"));
  Tap("知道了");
  Seconds(0.5);
  EXPECT_FALSE(Shows("知道了"));
  serverMessages().Handle("c_vip_info", {1, Table::List({"6"})});
  EXPECT_FALSE(win(101));
}

TEST_F(WelfarePushTest, WhatIsWonInAViewOfTheSeriesShowsThere) {
  ComeToTheCity(5, -9);
  Tap(kCross);
  Seconds(0.5);
  ASSERT_TRUE(uiMgr().IsUiShow("WelfareView"));
  Tap("签到");
  EXPECT_TRUE(Until([this] { return Shows("获得物品"); }, 2));
  EXPECT_TRUE(uiMgr().IsUiShow("WelfareView"));
}

// To who has never paid it offers that.
TEST_F(WelfarePushTest, TheDailyWelfareComesInOneLoginOnly) {
  for (const bool isFirst : {true, false}) {
    ComeToTheCity(5, -9, false);
    Tap(kCross);
    Seconds(0.5);
    EXPECT_EQ(uiMgr().IsUiShow("WelfaceFirstRewardFrame"), isFirst);
    serverMessages().Handle("c_close_connection", {"已注销"});
    client.host.time.SetWall(client.host.time.Wall() + 86400);
    Seconds(1);
  }
}

TEST_F(WelfarePushTest, PanelsOpenAfterEachLoginButNotWhenTheLinkComesBack) {
  for (int login = 0; login < 2; ++login) {
    ComeToTheCity(5, -9);
    EXPECT_TRUE(Shows("登录有礼"));
    while (Shows("知道了")) {
      Tap("知道了");
      Seconds(0.5);
    }
    client.host.dev.CloseSocket();
    ASSERT_TRUE(Until([] { return !networkMgr().IsConnected(); }));
    ASSERT_TRUE(Until([] { return networkMgr().IsConnected(); }));
    Seconds(3);
    EXPECT_FALSE(Shows("知道了"));
    serverMessages().Handle("c_close_connection", {"已注销"});
    Seconds(1);
  }
}

}  // namespace
