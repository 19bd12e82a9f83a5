#include "feature/pay/orders.h"
#include "record/item/bag.h"
#include "record/userMgr.h"
#include "sim/practice/pay/orders.h"
#include "sim/practiceFixture.h"

namespace {

class PayTest : public PracticeTest {
 protected:
  static double Gold() { return UserMgr().Hero()->GetGold(); }
  void Open(Name view, const std::string& page) {
    uiMgr().CloseAllUi();
    uiMgr().Show(view, {page});
    Seconds(0.5);
  }
  void Take(std::string_view button) {
    Tap(button);
    Seconds(1.5);
    if (Shows("获得物品")) Tap("获得物品");
    Seconds(0.5);
  }
  void Later(int days) {
    client.host.time.SetWall(client.host.time.Wall() + days * 24 * 60 * 60);
    Seconds(1);
  }
};

TEST_F(PayTest, APackIsPaidWithPracticeMoneyAsFarAsThatGoes) {
  LogIn();
  const double gold = Gold();
  Open("VipMallView", "练习储值");
  EXPECT_TRUE(Shows("练习钱包：30元，不花真钱"));
  Tap("12元");
  Seconds(0.3);
  EXPECT_TRUE(Shows("正在充值中"));
  Seconds(1.5);
  EXPECT_TRUE(Shows("获得物品"));
  EXPECT_FALSE(Shows("正在充值中"));
  Tap("获得物品");
  Seconds(0.5);
  EXPECT_EQ(Gold(), gold + 240);  // twice for the first
  Take("12元");
  EXPECT_EQ(Gold(), gold + 360);
  EXPECT_EQ(UserMgr().Hero()->GetVipLevel(), 2);
  EXPECT_TRUE(Shows("练习钱包：6元"));

  Take("30元");  // which he lacks
  for_caller().Send("s_pay_done", {"of my own", 3});
  for_caller().Send("s_pay_done", {"", 1});
  for_caller().Send("s_pay_done", {"unknown", 99});
  Seconds(0.5);
  EXPECT_EQ(Gold(), gold + 360);
  Open("VipMallView", "订单");
  EXPECT_TRUE(Shows("120钻石（12元）"));
  Later(2);
  EXPECT_TRUE(Shows("练习钱包：18元"));
}

TEST_F(PayTest, WhateverBecomesOfTheLinkAnOrderCountsOnce) {
  UseCable();
  LogIn();
  const double gold = Gold();
  for (const Cable::Faults::Cut cut :
       {Cable::Faults::Cut::BeforeServer, Cable::Faults::Cut::BehindServer}) {
    Open("VipMallView", "练习储值");
    faults.cuts = [cut, isCut = false](Name request) mutable {
      const bool isNow = request == "s_pay_done"_n && !std::exchange(isCut, true);
      return isNow ? cut : Cable::Faults::Cut::None;
    };
    Take("6元");
    Seconds(5);
  }
  EXPECT_EQ(Gold(), gold + 120 + 60);
}

TEST_F(PayTest, TheFirstPaymentBringsARewardAndThenEachVipLevelAPack) {
  LogIn("level15");
  Tap("首充", 39);
  Seconds(0.5);
  EXPECT_TRUE(Shows("不花真钱"));
  Tap("去充值");
  Seconds(0.5);
  Take("6元");
  uiMgr().CloseAllUi();
  Tap("首充", 39);
  Seconds(0.5);
  constexpr int kTicket = 10999, kFashion = 4007;
  const double tickets = bag().GetItemAmountByItemId(kTicket);
  Take("领取");
  EXPECT_EQ(bag().GetItemAmountByItemId(kTicket), tickets + 5);
  Tap("知道了");  // somebody has joined
  Seconds(1);
  Tap("获得物品");
  Seconds(0.5);
  Tap("VIP2礼包", 39);
  Seconds(0.5);
  Take("领取");
  EXPECT_EQ(bag().GetItemAmountByItemId(kFashion), 1);
  EXPECT_FALSE(Shows("领取"));
}

}  // namespace
