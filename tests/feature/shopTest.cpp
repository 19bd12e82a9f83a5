#include "feature/shop/shop.h"

#include "base/timeMgr.h"
#include "core/text.h"
#include "feature/item/itemFrames.h"
#include "record/item/bag.h"
#include "sim/practice/account.h"
#include "sim/practiceFixture.h"

namespace {

constexpr int kPotion = 45001, kScroll = 40011, kBook = 53101;

class ShopTest : public PracticeTest {
 protected:
  void Open(Name view, std::initializer_list<Value> params = {}) {
    uiMgr().Show(view, params);
    Seconds(0.5);
  }
  void Request(Name request, std::initializer_list<Value> fields) {
    for_caller().Send(request, fields);
    Seconds(0.5);
    Tap({640, 650});  // beside the frame of what was won
    Seconds(0.5);
  }
  void NextDay(int days = 1) {
    const int seconds = days * 24 * 60 * 60;
    client.host.time.SetWall(client.host.time.Wall() + seconds);
    TimeMgr().UpdateTimeData("System", 0, TimeMgr().GetTime() + seconds);
    Seconds(1);
  }
  void BuyFirst(double y = 172) {
    Tap({1114, y});
    Seconds(0.3);
    EXPECT_TRUE(Shows("总价"));
  }
  static double Held(int item) { return bag().GetItemAmountByItemId(item); }
  Account& Me() { return *practiceServer().Find(UserMgr().HEROUID); }
};

TEST_F(ShopTest, ADaysLimitHoldsThoughTheClockWasWrongForAnEvening) {
  LogIn();
  const double potions = Held(kPotion);
  for (const auto& [days, sold] : {std::pair(0, 5), {1, 10}, {-1, 10}, {1, 10}, {1, 15}}) {
    if (days) NextDay(days);
    for (int i = 0; i < 6; ++i) Request("s_store_buy", {101, 1});
    EXPECT_EQ(Held(kPotion), potions + sold);
  }
}

TEST_F(ShopTest, APurchaseAsksFillsTheBagAndThePurseTellsWhatIsLeft) {
  LogIn();
  const double potions = Held(kPotion), books = Held(kBook);
  Open("MallView");
  EXPECT_TRUE(Shows("860"));
  BuyFirst();
  EXPECT_EQ(Held(kPotion), potions);
  Tap("确定");
  Seconds(1);
  EXPECT_EQ(Held(kPotion), potions + 1);
  EXPECT_TRUE(Shows("获得物品"));
  Tap("获得物品");
  Seconds(0.5);
  EXPECT_TRUE(Shows("850"));
  EXPECT_TRUE(Shows("今日剩余4次"));
  Me().Set("Gold", 8321);  // which have come from elsewhere
  Seconds(0.3);
  EXPECT_TRUE(Shows("8321"));

  Tap("全部商品");
  BuyFirst();
  Tap({817, 436});  // as many as he can pay for
  Tap("确定");
  Seconds(1);
  EXPECT_EQ(Held(kBook), books + 99);
  EXPECT_EQ(UserMgr().Hero()->GetMoney(), 128400 - 99 * 500);
}

TEST_F(ShopTest, AWindowWhoseQuestionIsLostAsksAgainOverTheNextLink) {
  UseCable();
  LogIn("veteran");
  for (const auto& [view, request] : {std::pair("ShopView", "s_shop_allinfo"),
                                      {"MallView", "s_store_get_info"},
                                      {"StrongMainView", "s_get_strengthen_info"},
                                      {"FriendMainView", "s_friend_getinfo"},
                                      {"HomeTownView", "s_get_metallurgy_info"},
                                      {"BattlefieldView", "s_battlefield_hallinfo"}}) {
    SCOPED_TRACE(view);
    bool isLost = false, isHeard = false;
    faults.cuts = [&, wanted = Name(request)](Name asked) {
      if (asked != wanted) return Cable::Faults::Cut::None;
      isHeard = std::exchange(isLost, true);
      return isHeard ? Cable::Faults::Cut::None : Cable::Faults::Cut::BeforeServer;
    };
    uiMgr().Show(view);
    EXPECT_TRUE(Until([&] { return isHeard; }));
    Seconds(1);
    uiMgr().CloseAllUi();
  }
  faults = {};
}

TEST_F(ShopTest, WhatCannotBeBoughtIsRefusedWithTheReasonAndCostsNothing) {
  LogIn();
  const auto money = [] { return UserMgr().Hero()->GetMoney(); };
  const double scrolls = Held(kScroll), before = money();
  for_caller().Send("s_store_buy", {103, 2});
  for_caller().Send("s_store_buy", {103, 2});
  Seconds(0.5);
  EXPECT_TRUE(Shows("今天已经售完"));
  EXPECT_EQ(Held(kScroll), scrolls + 2);
  EXPECT_EQ(money(), before - 6000);
  for (const int count : {0, -1, 100}) Request("s_store_buy", {301, count});
  EXPECT_EQ(money(), before - 6000);

  NextDay();
  Request("s_store_buy", {103, 3});
  EXPECT_EQ(Held(kScroll), scrolls + 5);

  Me().Set("Money", 400);
  Me().Set("Gold", 9);
  Request("s_store_buy", {301, 1});
  EXPECT_TRUE(Shows("金币不足"));
  Request("s_store_buy", {101, 1});
  EXPECT_TRUE(Shows("钻石不足"));
  EXPECT_EQ(money(), 400);
}

TEST_F(ShopTest, WhoHasTooLittleIsLedToMore) {
  LogIn("level25");
  Open("WelfareView", {"每日签到"});
  Me().Set("Money", 400);
  Open("MallView", {"全部商品"});
  Tap({1114, 172});
  Seconds(0.5);
  EXPECT_TRUE(Shows("金币不足") && Shows("聚宝盆"));
  uiMgr().Show(ViewOfSource("聚宝盆"));  // where he has been, and on another page
  Seconds(0.5);
  EXPECT_TRUE(Shows("今日剩余3次"));

  Me().Set("Gold", 9);
  Seconds(0.5);
  Tap({1114, 172});
  Seconds(0.5);
  Tap("确定");
  Seconds(0.5);
  EXPECT_TRUE(Shows("练习钱包：30元"));
}

TEST_F(ShopTest, DiamondsBringStaminaAndCoinsSoManyTimesADay) {
  LogIn();
  const clsUserData& hero = *UserMgr().Hero();
  const double stamina = hero.GetStrength(), money = hero.GetMoney();
  for (const int left : {2, 1}) {
    ShopDataMgr().AskForStamina();
    Frames();
    EXPECT_TRUE(Shows(text::Format("今天还可以买%d次", {left})));
    Tap("确定");
    Seconds(0.5);
  }
  EXPECT_EQ(hero.GetStrength(), stamina + 120);
  EXPECT_EQ(hero.GetGold(), 860 - 40);
  ShopDataMgr().AskForStamina();
  Frames();
  EXPECT_TRUE(Shows("今天的购买次数已用完"));
  Request("s_shop_money_strength", {1});
  EXPECT_EQ(hero.GetGold(), 860 - 40);

  Open("WelfareView", {"聚宝盆"});
  BuyFirst();
  Tap("确定");
  Seconds(0.5);
  EXPECT_EQ(hero.GetMoney(), money + 2000);
  EXPECT_TRUE(Shows("今日剩余4次"));
  NextDay();
  EXPECT_TRUE(Shows("今日剩余5次"));
  EXPECT_EQ(ShopDataMgr().GetExchangesLeft(ExchangeRow::kStamina), 2);
}

TEST_F(ShopTest, AShopForTokensSellsEachOfItsGoodsOnceAndHasNewOnesForDiamonds) {
  LogIn();
  Me().Set("Sports", 300);
  Open("ShopView", {"竞技商店"});
  const clsShopDataMgr::Shop& shop = *ShopDataMgr().GetShopByShopId(1);
  const auto price = [&] { return shop.goods.at(1)["Price"].Number(); };
  const int item = shop.goods.at(1)["ItemId"].Int();
  const double held = Held(item), amount = shop.goods.at(1)["Amount"].Number();
  const double tokens = 300 - price();
  BuyFirst(268);  // below the offer of new ones
  Tap("确定");
  Seconds(1);
  EXPECT_EQ(Held(item), held + amount);
  EXPECT_EQ(UserMgr().Hero()->GetSports(), tokens);
  Tap("获得物品");
  Seconds(0.5);
  EXPECT_TRUE(Shows("已售罄"));
  Request("s_shop_item_buy", {1, 1});
  EXPECT_EQ(UserMgr().Hero()->GetSports(), tokens);

  for (const int cost : {20, 40}) {
    const double gold = UserMgr().Hero()->GetGold();
    Tap("刷新");
    Seconds(0.3);
    Tap("确定");
    Seconds(0.5);
    EXPECT_EQ(UserMgr().Hero()->GetGold(), gold - cost);
    EXPECT_FALSE(Shows("已售罄"));
  }
  Me().Set("Sports", 1);
  Request("s_shop_item_buy", {1, 1});
  EXPECT_TRUE(Shows("竞技代币不足"));
  NextDay();
  EXPECT_TRUE(Shows("20#e002"));
}

TEST_F(ShopTest, NobodyBuysWhatHasComeInPlaceOfHisChoice) {
  LogIn();
  Me().Set("Sports", 900);
  Open("ShopView", {"竞技商店"});
  const auto first = [] { return ShopDataMgr().GetShopByShopId(1)->goods.at(1)["ItemId"].Int(); };
  const int chosen = first();
  BuyFirst(268);
  while (first() == chosen) NextDay();
  Tap("确定");
  Seconds(1);
  EXPECT_EQ(UserMgr().Hero()->GetSports(), 900);
}

}  // namespace
