#include "feature/badge.h"
#include "feature/titles.h"
#include "record/item/bag.h"
#include "record/mercenaryData.h"
#include "screen/view/views.h"
#include "sim/practice/account.h"
#include "sim/practice/titles.h"
#include "sim/practiceFixture.h"
#include "sim/sharedWin.h"

namespace {

class TitleTest : public PracticeTest {
 protected:
  Account& Me() { return *practiceServer().Find(UserMgr().HEROUID); }
  static double Health() {  // of the captain
    const clsUserData& hero = *UserMgr().Hero();
    return hero.FindMercenary(hero.GetUseMid().Number())->GetByName("MaxHp").Number();
  }
};

TEST_F(TitleTest, WhoOwnsATitlePutsItOnAndOffAndAllSeeAndFeelIt) {
  LogIn("veteran");
  const double with3Percent = Health();
  Join("newcomer");
  ShowTitleMainView();
  Seconds(0.5);
  Tap({1114, 362});  // the second
  Frames(4);
  Tap({1114, 362});  // a double tap, which doesn't take it off again
  Both(2);
  EXPECT_TRUE(other->Shows("荒原行者"));
  const double with2Percent = Health();
  EXPECT_LT(with2Percent, with3Percent);
  Tap({1114, 362});
  Both(2);
  EXPECT_FALSE(other->Shows("荒原行者"));
  EXPECT_LT(Health(), with2Percent);
  EXPECT_TRUE(Shows("没有佩戴称号"));
  EXPECT_TRUE(Shows("称号战力 +0"));

  for_caller().Send("s_honor_active", {5});
  Seconds(0.5);
  EXPECT_TRUE(Shows("还没有达到领取条件"));
  EXPECT_NE(Me().Get("UsedHonorId"), 5);
}

// The emblems of the dinner buy it. It is no item, and another one adds its week.
TEST_F(TitleTest, AnActivityBringsATitleInPlaceOfAnItem) {
  constexpr int kEmblems = 54100, kExchange = 16, kChristmas = 204;
  client.host.time.SetWall(1'798'171'200);
  LogIn();
  Me().Give(kEmblems, 30);
  Seconds(0.5);
  const double held = bag().GetItemAmountByItemId(kEmblems);
  for (int i = 0; i < 2; ++i) {
    for_caller().Send("s_deal_take", {kExchange, 1, 1});
    Seconds(0.5);
  }
  EXPECT_EQ(bag().GetItemAmountByItemId(kEmblems), held - 24);
  EXPECT_EQ(bag().GetItemAmountByItemId(46000 + kChristmas), 0);
  uiMgr().CloseAllUi();
  uiMgr().Show("TitleMainView"_n, {"限时"});
  Seconds(0.5);
  EXPECT_TRUE(Shows("Merry Xmas"));
  EXPECT_TRUE(Shows("13天23小时后失效"));
}

TEST_F(TitleTest, AfterATitleForAWeekTheEarlierOneIsWornAgain) {
  constexpr int kFirst = 58, kNewTitle = 323, kEarlier = 1;
  LogIn();
  GrantTitles(Me(), {kFirst});
  Seconds(3);
  EXPECT_EQ(RedDotMgr().ResultOf(kNewTitle), 1);
  ShowTitleMainView();
  Seconds(0.5);
  const auto isMarked = [](bool last) {
    const auto& pages = dynamic_cast<clsCompBaseUI&>(*GetObjTitleMainView()).Rows("Pages");
    return (last ? pages.back() : pages.front())->Comp("Mark").IsVisible();
  };
  EXPECT_FALSE(isMarked(false));
  EXPECT_EQ(RedDotMgr().ResultOf(kNewTitle), 0);
  for (const char* const page : {"特殊", "限时"}) {  // it waits until he has found it
    EXPECT_TRUE(isMarked(true));
    EXPECT_FALSE(Shows("新获得"));
    Tap(page);
    Seconds(0.5);
  }
  EXPECT_TRUE(Shows("新获得"));
  uiMgr().CloseAllUi();
  EXPECT_EQ(Me().Get("UsedHonorId"), kEarlier);
  for_caller().Send("s_honor_active", {kFirst});
  Seconds(0.5);
  EXPECT_EQ(Me().Get("UsedHonorId"), kFirst);
  uiMgr().Show("TitleMainView"_n, {"限时"});
  Seconds(0.5);
  EXPECT_TRUE(Shows("6天23小时后失效"));
  EXPECT_FALSE(isMarked(true));
  client.host.time.SetWall(host().time.Wall() + 168 * 3600);
  for_caller().Send("s_honor_active", {kFirst});
  Seconds(0.5);
  EXPECT_EQ(Me().Get("UsedHonorId"), kEarlier);
  EXPECT_EQ(titles().Get().ActivedHonorId, kEarlier);
  EXPECT_FALSE(titles().Get().HonorList.contains(kFirst));
  ShowMailView();
  Seconds(0.5);
  EXPECT_TRUE(Shows("称号失效"));
}

TEST_F(TitleTest, WhatNobodyCanWinIsNotListed) {
  LogIn("newcomer");
  const auto listed = [this](const char* page) {
    uiMgr().CloseAllUi();
    uiMgr().Show("TitleMainView"_n, {page});
    Seconds(0.5);
    return Texts();
  };
  EXPECT_THAT(listed("特殊"), testing::AllOf(Contains("风雨无阻"), Not(Contains("从头再来"))));
  EXPECT_THAT(listed("限时"), testing::AllOf(Contains("全服第一"), Contains("秘境之王"),
                                             Not(Contains("城市守护者"))));
}

TEST_F(TitleTest, TheEndOfAWeekCrownsTheBestOnce) {
  constexpr int kRealm[] = {63, 62}, kStrongestShuangXu = 73;
  constexpr int kWeek = 7 * 24 * 3600;
  LogIn("veteran");
  Join("35001");
  Account& second = *practiceServer().Find("试用35001");
  const std::pair<Account*, int> wins[] = {{&Me(), 3}, {&second, 2}};
  for (const auto& [winner, key] : wins) {
    WinShared(*winner, 1101, {.key = SecretKeyRow::kTable.Find(key)});
  }
  const auto held = [] {
    std::set<int> ids;
    for (const auto& [id, title] : titles().Get().HonorList) ids.insert(id);
    return ids;
  };
  const auto turn = [this](int weeks) {
    client.host.time.SetWall(host().time.Wall() + weeks * kWeek);
    Both(2);
  };
  turn(1);
  EXPECT_TRUE(held().contains(kRealm[0]));
  EXPECT_TRUE(held().contains(kStrongestShuangXu));
  {
    const Client::Scope there(other->client);
    EXPECT_TRUE(held().contains(kRealm[1]));
  }
  turn(1);  // in which nobody has been in the realm
  EXPECT_FALSE(held().contains(kRealm[0]));
  EXPECT_TRUE(held().contains(kStrongestShuangXu));
}

TEST_F(TitleTest, NobodyWearsOneWhoseTimeIsOver) {
  constexpr int kReturned = 28, kWeek = 7 * 24 * 3600;
  LogIn("veteran");
  GrantTitles(Me(), {kReturned});
  for_caller().Send("s_honor_active", {kReturned});
  client.host.time.SetWall(host().time.Wall() + kWeek - 10);
  Seconds(5);
  EXPECT_EQ(Me().Get("UsedHonorId"), kReturned);
  Seconds(7);
  EXPECT_NE(Me().Get("UsedHonorId"), kReturned);
  EXPECT_FALSE(titles().Get().HonorList.contains(kReturned));
}

TEST_F(TitleTest, WhoComesEachDayOrComesBackEarnsOne) {
  constexpr int kFaithful = 24, kReturned = 28;
  LogIn("newcomer");
  const auto has = [](int title) { return titles().Get().HonorList.contains(title); };
  const auto later = [this](int days) {
    client.host.time.SetWall(host().time.Wall() + days * 24 * 3600);
    Seconds(0.2);
  };
  for (int day = 2; day < 30; ++day) later(1);
  EXPECT_FALSE(has(kFaithful));
  later(1);
  EXPECT_TRUE(has(kFaithful));
  later(30);
  EXPECT_FALSE(has(kReturned));
  later(31);
  EXPECT_TRUE(has(kReturned));
}

TEST_F(TitleTest, AWholeGroupHasABonusOfItsOwn) {
  LogIn();
  const double before = Health();
  GrantTitles(Me(), {2, 3, 4});
  Seconds(0.5);
  EXPECT_EQ(Health(), before);
  GrantTitles(Me(), {5});
  Seconds(0.5);
  EXPECT_EQ(Health(), before + 3000);
  EXPECT_TRUE(titles().Get().FullFrameList.contains(10));
  EXPECT_TRUE(Shows("集齐全部战队等级称号，加成已生效"));

  // It stays when a later version adds a title to the group.
  std::string table = *client.host.files.Read("script/setting/honor_cfg.cfg");
  const std::string_view group = "{ 1, 2, 3, 4, 5 }";
  Write("honor_cfg", table.replace(table.find(group), group.size(), "{ 1, 2, 3, 4, 5, 21 }"));
  GrantTitles(Me(), {22});
  Seconds(0.5);
  EXPECT_EQ(Health(), before + 3000);
  EXPECT_TRUE(titles().Get().FullFrameList.contains(10));
}

}  // namespace
