#include "feature/activity/deals.h"

#include "feature/badge.h"
#include "record/item/bag.h"
#include "sim/practice/account.h"
#include "sim/practice/activity/deals.h"
#include "sim/practice/quests.h"
#include "sim/practiceFixture.h"

namespace {

constexpr int kStone = 47001;

class DealsTest : public PracticeTest {
 protected:
  void Later(int days) {
    client.host.time.SetWall(client.host.time.Wall() + days * 24 * 60 * 60);
    Seconds(1);
  }
  Account& Me() { return *practiceServer().Find(UserMgr().HEROUID); }
  void Spend(double diamonds) {
    Me().Give(ItemRow::kDiamonds, diamonds);
    EXPECT_TRUE(Me().Pay(ItemRow::kDiamonds, diamonds));
    Seconds(0.5);
  }
  void Open(const std::string& page) {
    uiMgr().CloseAllUi();
    uiMgr().Show("WelfareView"_n, {page});
    Seconds(0.5);
  }
};

TEST_F(DealsTest, EachTurnBeginsAnewAndWhatWasReadyAtItsEndComesByMail) {
  Later(15);
  LogIn();
  Open("消费有礼");
  EXPECT_TRUE(Shows("0/100"));
  Spend(120);
  const double held = bag().GetItemAmountByItemId(kStone);
  for_caller().Send("s_deal_take", {+DealPage::kSpent, 1, 2});  // more than there is
  for_caller().Send("s_deal_take", {+DealPage::kSpent, 2, 1});
  Seconds(0.5);
  EXPECT_EQ(bag().GetItemAmountByItemId(kStone), held);
  Tap("领取");
  Seconds(1);
  Tap("获得物品");
  EXPECT_EQ(bag().GetItemAmountByItemId(kStone), held + 2);
  Spend(200);
  EXPECT_TRUE(Shows("领取"));

  Later(7);
  uiMgr().Show("WelfareView");
  Seconds(0.5);
  EXPECT_FALSE(Shows("消费有礼"));
  uiMgr().CloseAllUi();
  uiMgr().Show("MailView");
  Seconds(0.5);
  EXPECT_TRUE(Shows("消费有礼"));

  Later(21);
  Open("消费有礼");
  EXPECT_TRUE(Shows("0/100") && Shows("0/300"));
}

TEST_F(DealsTest, WhatIsDoneOnAnEveningOfAWrongClockCountsForItsOwnTurnAlone) {
  Later(15);
  LogIn();
  struct Evening {
    int days;
    double spent;
    const char* done;
  };
  for (const auto& [days, spent, done] :
       {Evening{0, 40, "40/100"}, {28, 50, "50/100"}, {-28, 30, "70/100"}, {28, 20, "70/100"}}) {
    Later(days);
    Spend(spent);
    Open("消费有礼");
    EXPECT_TRUE(Shows(done)) << days;
  }
}

// It may come from a server that has more to tell, or less.
TEST_F(DealsTest, AnOfferThatNoTableKnowsShowsAsFarAsItIsTold) {
  Later(15);
  LogIn();
  const Table stone{{"ItemId", kStone}, {"Num", 5}};
  serverMessages().Handle("c_cumulative_comsume_data_push",
                          {Table::List({Table{{"Id", 1}}, Table{{"Id", 9}},
                                        Table{{"Id", 10}, {"Rewards", Table::List({stone})}}})});
  Open("消费有礼");
  EXPECT_TRUE(Shows("累计消费100钻石") && Shows("×5"));
}

TEST_F(DealsTest, EmblemsOfAFestivalAreExchangedAsOftenAsItSays) {
  constexpr int kEmblem = 54100, kGiftBox = 45024, kTooMany = 11;
  Later(22);
  LogIn();
  practiceServer().Raise(Me(), DayChestEmptied{false});
  practiceServer().Raise(Me(), DayChestEmptied{true});
  Seconds(0.5);
  EXPECT_EQ(bag().GetItemAmountByItemId(kEmblem), 10);
  Me().Give(kEmblem, 90);
  const double stones = bag().GetItemAmountByItemId(kStone);
  for (const int count : {kTooMany, 10, 1}) {
    for_caller().Send("s_deal_take", {+DealPage::kEmblems, 2, count});
    Seconds(0.5);
  }
  EXPECT_EQ(bag().GetItemAmountByItemId(kStone), stones + 10);
  EXPECT_EQ(bag().GetItemAmountByItemId(kEmblem), 60);

  const double boxes = bag().GetItemAmountByItemId(kGiftBox);
  uiMgr().CloseAllUi();
  uiMgr().Show("FestivalActivity", {"限时商品"});
  Seconds(0.5);
  EXPECT_TRUE(Shows("还可3次"));
  for_caller().Send("s_deal_take", {+DealPage::kFestivalGoods, 1, 3});
  Seconds(0.5);
  EXPECT_EQ(bag().GetItemAmountByItemId(kGiftBox), boxes + 3);
  EXPECT_TRUE(Shows("已兑换"));
}

TEST_F(DealsTest, TheSecondTargetsCountWhatIsDoneNowOrWhatOneHas) {
  Later(29);
  LogIn();
  Open("目标有礼");
  EXPECT_TRUE(Shows("2位伙伴的武器达到1阶"));
  EXPECT_TRUE(Shows("圣物神赐10次") && Shows("0/10"));
  for_caller().Send("s_lottery_gene", {1});
  Seconds(0.5);
  EXPECT_TRUE(Shows("1/10"));
  EXPECT_EQ(RedDotMgr().ResultOf(322), 1);  // for this day
}

TEST_F(DealsTest, TheCelebrationShowsTheGameAndItsPointsOpenBoxes) {
  Later(1);
  LogIn();
  Tap("招生庆典", 40);
  Seconds(0.5);
  EXPECT_TRUE(Shows("通关精英关卡3次"));
  for_caller().Send("s_go_and_get_reward", {2, 1});  // too early
  for (const char* const deed : {"武器升级", "环任务一环", "十连抽"}) {
    practiceServer().Raise(Me(), DeedDone{deed, 10});
  }
  Seconds(0.5);
  const double gold = Me().Get("Gold"_n);
  for (int goal = 0; goal < 3; ++goal) {
    Tap("领取");
    Seconds(0.5);
  }
  EXPECT_TRUE(Shows("庆典积分：30"));
  EXPECT_EQ(Me().Get("Gold"_n), gold);
  Tap("开启宝箱");
  Seconds(0.5);
  Tap("领取");
  Seconds(0.5);
  EXPECT_EQ(Me().Get("Gold"_n), gold + 100);
  EXPECT_EQ(bag().GetItemAmountByItemId(10999), 2);  // tickets, fewer than the diamonds

  Later(7);
  uiMgr().CloseAllUi();
  Seconds(0.5);
  EXPECT_FALSE(Shows("招生庆典"));
}

TEST_F(DealsTest, TheMysteryShopSellsEachOnceForWhatTheDrawnDiscountLeaves) {
  constexpr int kBadge = 86, kFirst = 100, kAll = 6;
  Later(11);
  LogIn();
  EXPECT_TRUE(Shows("2天"));
  Me().Give(ItemRow::kDiamonds, 5000);
  const double gold = Me().Get("Gold"_n);
  Tap("神秘商店", 40);
  Seconds(0.5);
  Tap(Vec2{984, 275});  // who would buy the first of them draws
  Seconds(0.5);
  EXPECT_TRUE(Shows("本次折扣："));
  EXPECT_EQ(Me().Get("Gold"_n), gold);
  for_caller().Send("s_mystery_shop_buy", {1});
  Seconds(0.5);
  const double paid = gold - Me().Get("Gold"_n);
  EXPECT_GE(paid, kFirst / 2);
  EXPECT_LE(paid, kFirst * 9 / 10);
  for_caller().Send("s_mystery_shop_reset_discount");
  for_caller().Send("s_mystery_shop_buy", {1});
  Seconds(0.5);
  EXPECT_EQ(gold - Me().Get("Gold"_n), paid);
  EXPECT_EQ(RedDotMgr().ResultOf(kBadge), 1);
  for (int goods = 2; goods <= kAll; ++goods) for_caller().Send("s_mystery_shop_buy", {goods});
  Seconds(1);
  EXPECT_EQ(RedDotMgr().ResultOf(kBadge), 0);
  Later(3);
  uiMgr().CloseAllUi();
  Seconds(0.5);
  EXPECT_FALSE(Shows("神秘商店"));
}

TEST_F(DealsTest, NobodyTakesWhatHasRulesOfItsOwnThisWay) {
  LogIn();
  const double gold = Me().Get("Gold"_n);
  for_caller().Send("s_deal_take", {+DealPage::kSevenOffers, 101, 1});
  for_caller().Send("s_deal_take", {99, 1, 1});
  Seconds(0.5);
  EXPECT_EQ(Me().Get("Gold"_n), gold);
}

}  // namespace
