#include "feature/shop/tradingRows.h"

#include "record/item/bag.h"
#include "record/userMgr.h"
#include "sim/practice/account.h"
#include "sim/practice/bag.h"
#include "sim/practiceFixture.h"

namespace {

constexpr int kTradedFragment = 53001, kFirstPrice = 600, kScroll = 40013, kPotion = 45001;

class TradingTest : public PracticeTest {
 protected:
  void Begin() {
    Later(0);
    LogIn("level30");
    Me().Give(kTradedFragment, 30);
    Me().Give(kScroll, 30);
    Seconds(0.5);
  }
  // At noon of a day, or so many hours later.
  void Later(int days, int hours = 0) {
    constexpr int kNoon = 1'800'000'000 - 1'800'000'000 % 86400 + 4 * 3600, kHour = 3600;
    client.host.time.SetWall(kNoon + (days * 24 + hours) * kHour);
    Seconds(0.5);
  }
  static Account& Me() { return *practiceServer().Find(UserMgr().HEROUID); }
  void Send(Name request, const std::vector<Value>& fields) {
    for_caller().Send(request, Args(fields));
    Seconds(0.5);
  }
  void TakeMail() { Send("s_quickly_get_mail_reward", {}); }
  static double Held(int item) { return bag().GetItemAmountByItemId(item); }
  void Show(const std::string& page) {
    uiMgr().CloseAllUi();
    uiMgr().Show("TradingMainView"_n, {page});
    Seconds(0.5);
  }
};

TEST_F(TradingTest, TwoWindowsTradeAndWhoNamesAnOldPricePaysNothing) {
  UseCable();
  Begin();
  TakeMail();
  Me().Give(49005, 1);  // beside the one that he has
  Show("上架");
  Tap("出售");  // of the last row
  Seconds(0.5);
  EXPECT_TRUE(Shows("出售多少"));
  uiMgr().CloseAllUi();
  const double money = Held(ItemRow::kMoney);
  Send("s_put_away_item", {kTradedFragment, 10, 2 * kFirstPrice});
  EXPECT_EQ(Held(kTradedFragment), 20);
  EXPECT_EQ(Held(ItemRow::kMoney), money - 600);
  const Value seller = UserMgr().HEROUID;

  Join("veteran");
  {
    const Client::Scope there(other->client);
    uiMgr().Show("TradingMainView"_n);
  }
  Both(1);
  EXPECT_TRUE(other->Shows("烈风碎片"));
  double paid, fragments;
  {
    const Client::Scope there(other->client);
    paid = Held(ItemRow::kMoney);
    fragments = Held(kTradedFragment);
    for (const auto& [count, price] : {std::pair(4, 1200), {4, 600}, {7, 1200}, {0, 1200}}) {
      for_caller().Send("s_buy_trade_item", {seller, 1, kTradedFragment, count, price});
    }
  }
  Both(1);
  {
    const Client::Scope there(other->client);
    EXPECT_EQ(Held(ItemRow::kMoney), paid - 4800);
    EXPECT_EQ(Held(kTradedFragment), fragments + 4);
  }
  TakeMail();
  EXPECT_EQ(Held(ItemRow::kMoney), money - 600 + 4800);
  Send("s_buy_trade_item", {seller, 1, kTradedFragment, 1, 1200});  // from himself
  Send("s_put_out_item", {1});
  Send("s_put_out_item", {1});
  EXPECT_EQ(Held(kTradedFragment), 26);
  Send("s_put_away_item", {kTradedFragment, 1, 4 * kFirstPrice});  // twice what was paid last
  EXPECT_EQ(Held(kTradedFragment), 25);
  EXPECT_THAT(other->errors, IsEmpty());
}

TEST_F(TradingTest, AnOpenMarketFollowsTheOthersAndTheBag) {
  UseCable();
  Begin();
  Join("veteran");
  {
    const Client::Scope there(other->client);
    uiMgr().Show("TradingMainView"_n);
  }
  Both(1);
  EXPECT_FALSE(other->Shows("玩家出售"));
  Send("s_put_away_item", {kTradedFragment, 10, kFirstPrice});
  Both(1);
  EXPECT_TRUE(other->Shows("玩家出售"));

  Show("上架");
  const std::string& scroll = ItemRow::Find(kScroll)->name;
  EXPECT_TRUE(Shows(scroll));
  EXPECT_TRUE(Me().Pay(kScroll, 30));
  Seconds(0.5);
  EXPECT_FALSE(Shows(scroll));
}

TEST_F(TradingTest, ResidentsBuyWhatIsCheapInTheEveningAndTheRestComesBack) {
  Begin();
  TakeMail();
  const double money = Held(ItemRow::kMoney);
  for (int i = 0; i < 4; ++i) Send("s_put_away_item", {kTradedFragment, 5, 480});
  Send("s_put_away_item", {kScroll, 5, 3000});
  Send("s_put_away_item", {kTradedFragment, 1, 480});  // there is no sixth place
  constexpr double kFees = 4 * 120 + 750;
  EXPECT_EQ(Held(ItemRow::kMoney), money - kFees);
  EXPECT_EQ(Held(kTradedFragment), 10);
  Later(0, 7);
  TakeMail();
  EXPECT_EQ(Held(ItemRow::kMoney), money - kFees);

  for (const int hours : {9, 1, 9, 25, 1, 25}) {  // the clock is wrong now and then
    Later(0, hours);
    Show("我的摊位");
    TakeMail();
  }
  EXPECT_EQ(Held(ItemRow::kMoney), money - kFees + 3 * 5 * 480);
  EXPECT_EQ(Held(kTradedFragment), 15);
  EXPECT_EQ(Held(kScroll), 30);
  EXPECT_TRUE(Shows("摊位上还没有商品"));
}

TEST_F(TradingTest, WhatIsLockedOrNoGoodsIsNotTaken) {
  Begin();
  constexpr int kRune = 49102, kBox = 45024;
  for (const int item : {kRune, kBox, kPotion}) Me().Give(item, 1);
  const double money = Me().Get("Money");
  for (const ItemStack& stack : StacksOf(Me())) {
    if (stack.ItemId == kRune) SetExtra(Me(), stack.Uid, "Status", 1);
  }
  for (const auto& [item, price] : {std::pair(kRune, 6000),
                                    {kBox, 100},
                                    {kPotion, 100},
                                    {+ItemRow::kDiamonds, 500},
                                    {+ItemRow::kMoney, 1},
                                    {kTradedFragment, 299},
                                    {kTradedFragment, 1201}}) {
    Send("s_put_away_item", {item, 1, price});
  }
  Send("s_put_away_item", {kTradedFragment, 31, 600});
  EXPECT_EQ(Me().Get("Money"), money);
  EXPECT_EQ(Held(kTradedFragment), 30);
}

TEST_F(TradingTest, NobodyTradesBeforeItsLevel) {
  LogIn("newcomer");
  Me().Give(kTradedFragment, 1);
  Seconds(0.5);
  const double held = Held(kTradedFragment);
  Send("s_put_away_item", {kTradedFragment, 1, kFirstPrice});
  EXPECT_EQ(Held(kTradedFragment), held);
}

// The same offers all day, whatever the clock says in between, and each is sold once.
TEST_F(TradingTest, TheResidentsOffersAreSoldOnce) {
  Begin();
  Me().Give(ItemRow::kMoney, 10'000'000);
  std::vector<std::vector<Value>> offers;
  UserMgr().AddEvent("test", {"c_get_trade_data"}, [&offers](const Raised& event) {
    offers.clear();
    for (const auto& [place, offer] : event[0]) {
      offers.push_back(
          {offer["Uid"], offer["Pos"], offer["ItemId"], offer["Count"], offer["Price"]});
    }
  });
  Send("s_get_trade_data", {});
  ASSERT_EQ(offers.size(), 10);
  const std::vector<std::vector<Value>> all = offers;
  for (const auto& offer : all) Send("s_buy_trade_item", offer);
  EXPECT_THAT(offers, IsEmpty());
  const double money = Held(ItemRow::kMoney);
  Later(1);
  Send("s_get_trade_data", {});
  EXPECT_EQ(offers.size(), 10);
  Later(0);
  Send("s_get_trade_data", {});
  EXPECT_THAT(offers, IsEmpty());
  for (const auto& offer : all) Send("s_buy_trade_item", offer);
  EXPECT_EQ(Held(ItemRow::kMoney), money);
}

TEST_F(TradingTest, APurchaseIsPaidOnceThoughNobodyHearsOfIt) {
  UseCable();
  Begin();
  Value offer;
  UserMgr().AddEvent("test", {"c_get_trade_data"},
                     [&offer](const Raised& event) { offer = event[0][1]; });
  Show("购买");
  const int item = offer["ItemId"].Int();
  const double price = offer["Price"].Number(), count = offer["Count"].Number();
  const double held = Held(item), money = Held(ItemRow::kMoney);
  CutAt("c_buy_trade_item", false, [this] {
    Tap(Vec2{1114, 172});
    Seconds(0.3);
    Tap("确定");
  });
  EXPECT_EQ(Held(item), held + 1);
  EXPECT_EQ(Held(ItemRow::kMoney), money - price);
  Send("s_buy_trade_item", {0, 1, item, count, price});  // of which one has gone
  EXPECT_EQ(Held(item), held + 1);
}

}  // namespace
