#include "city/cityHud.h"
#include "city/mainScene.h"
#include "feature/badge.h"
#include "feature/pay/orders.h"
#include "record/item/bag.h"
#include "record/userMgr.h"
#include "screen/view/popupMgr.h"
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
    Confirm();
    Seconds(1.5);
    if (Shows("获得物品")) Tap("获得物品");
    Seconds(0.5);
  }
  void Confirm() {
    Seconds(0.1);
    if (Shows("用练习钱包里的")) Tap("确定");
  }
  void TapFirstCharge() {
    const clsCityHud& hud = *dynamic_cast<clsMainScene&>(*sceneMgr().GetCurScene()).Hud();
    Tap(hud.Comp("FirstBtn").ConvertToWorldSpace(31, 31));
  }
  static Account& Me() { return *practiceServer().Find(UserMgr().HEROUID); }
  void Pay(int goods) {  // as the phone would
    for_caller().Send("s_pay_done", {"order " + std::to_string(++m_Orders), goods});
    Seconds(0.5);
  }
  void Later(int days) {
    client.host.time.SetWall(client.host.time.Wall() + days * 24 * 60 * 60);
    Seconds(1);
  }

 private:
  int m_Orders = 0;
};

TEST_F(PayTest, APackIsPaidWithPracticeMoneyAsFarAsThatGoes) {
  LogIn();
  const double gold = Gold();
  Open("VipMallView", "练习储值");
  EXPECT_TRUE(Shows("练习钱包：30元，不花真钱"));
  Tap("12元");
  Seconds(0.3);
  EXPECT_EQ(Gold(), gold);
  Confirm();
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

TEST_F(PayTest, EachDayFillsTheWalletOnceWhateverTheClockSays) {
  LogIn();
  AddYuan(Me(), -30);
  struct Look {
    int days;
    double yuan;
  };
  for (const auto& [days, yuan] : {Look{1, 6}, Look{9, 60}, Look{-9, 60}, Look{1, 60}, Look{7, 60},
                                   Look{1, 60}, Look{1, 66}, Look{365, 200}, Look{-365, 200}}) {
    Later(days);
    EXPECT_EQ(MostYuan(Me(), 0), yuan);
  }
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

TEST_F(PayTest, AnOrderThatThePhoneDoesNotGetKeepsNobodyWaiting) {
  LogIn();
  const double gold = Gold();
  client.host.files.MakeDir("payinfo.txt/in its way");  // as a full disk would be
  Open("VipMallView", "练习储值");
  Tap("6元");
  Confirm();
  Seconds(1);
  EXPECT_TRUE(Shows("暂时无法下单"));
  EXPECT_FALSE(Shows("正在充值中"));
  EXPECT_EQ(Gold(), gold);
  EXPECT_TRUE(Shows("练习钱包：30元"));
}

TEST_F(PayTest, TheFirstPaymentBringsARewardAndThenEachVipLevelAPack) {
  LogIn("level15");
  TapFirstCharge();
  Seconds(0.5);
  EXPECT_TRUE(Shows("不花真钱"));
  Tap("去充值");
  Seconds(0.5);
  Take("6元");
  uiMgr().CloseAllUi();
  TapFirstCharge();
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
}

// By the day of the server: what it takes, where the reward waits, and what that is.
struct PaidPage {
  int day;
  std::vector<int> goods;
  const char *view, *page;
  int item;
  double amount;
};

class PaidPageTest : public PayTest, public testing::WithParamInterface<PaidPage> {};

TEST_P(PaidPageTest, ItsRewardWaitsForWhoHasPaid) {
  const auto& [day, goods, view, page, item, amount] = GetParam();
  Later(day - 1);
  LogIn("level30");
  AddYuan(Me(), 300);
  Open(view, page);
  EXPECT_TRUE(Shows("不花真钱"));
  for (const int id : goods) Pay(id);
  popupMgr().ClearUpPopup();
  Open(view, page);
  const double held = bag().GetItemAmountByItemId(item);
  Tap(Vec2{1114, 172});  // what is ready comes first
  Seconds(1);
  EXPECT_EQ(bag().GetItemAmountByItemId(item), held + amount);
}

constexpr int kDiamonds = 1002, kStone = 47001, kFragment = 53011;
INSTANTIATE_TEST_SUITE_P(
    Pages, PaidPageTest,
    testing::Values(PaidPage{1, {5}, "WelfareView", "月卡", kDiamonds, 30},
                    PaidPage{1, {8}, "WelfareView", "成长基金", kDiamonds, 100},
                    PaidPage{1, {4}, "WelfareView", "累计充值", kStone, 2},
                    PaidPage{7, {4}, "WelfareView", "充值返利", kDiamonds, 60},
                    PaidPage{1, {9}, "SevenActivityView", "签到", kDiamonds, 30},
                    PaidPage{8, {4, 4, 4, 4}, "PrognosisRechargeFrame", "预充值", kFragment, 30},
                    PaidPage{13, {4}, "PrognosisRechargeFrame", "返还", kDiamonds, 300},
                    PaidPage{26, {1}, "WelfareView", "单笔充值", kStone, 2},
                    PaidPage{29, {1}, "WelfareView", "每日充值", kStone, 2}));

TEST_F(PayTest, ACardPaysOnceADayForItsTime) {
  LogIn("level15");
  Pay(5);
  const auto take = [this] {
    const double gold = Gold();
    for_caller().Send("s_month_card_get_reward", {1});
    for_caller().Send("s_month_card_get_reward", {1});
    Seconds(0.5);
    return Gold() - gold;
  };
  EXPECT_EQ(take(), 30);
  Later(29);
  EXPECT_EQ(take(), 30);
  Later(1);
  EXPECT_EQ(take(), 0);
}

TEST_F(PayTest, WhatACardOwesForADayComesByMail) {
  LogIn("level15");
  Pay(5);
  for (const auto& [days, mails] : {std::pair(1, 1), {40, 2}, {-40, 2}, {1, 2}}) {
    Later(days);  // whatever the clock says, each day of the card once
    Open("MailView", "");
    EXPECT_EQ(std::ranges::count_if(
                  Texts(), [](const std::string& text) { return text.find("月卡") != text.npos; }),
              mails);
  }
}

TEST_F(PayTest, WhoComesLateIsOfferedOnlyTheDaysThatHeCanReach) {
  Later(3);
  LogIn("level30");
  Open("SevenActivityView", "签到");
  EXPECT_TRUE(Shows("活动期间登录4天"));
  EXPECT_FALSE(Shows("活动期间登录5天"));
  Later(2);  // too few are left
  Open("SevenActivityView", "签到");
  EXPECT_FALSE(Shows("活动期间登录"));
  Pay(PayGoods::kSevenSigns);
  EXPECT_EQ(TimesBought(Me(), PayGoods::kSevenSigns), 0);
}

// What is sold once takes no second price.
TEST_F(PayTest, TheFundIsSoldOnceAndPaysByLevelAndForAllBuyers) {
  constexpr int kForSale = 304;
  LogIn("level15");
  AddYuan(Me(), 200);
  Seconds(1);
  EXPECT_EQ(RedDotMgr().ResultOf(kForSale), 1);
  Open("WelfareView", "成长基金");
  EXPECT_EQ(RedDotMgr().ResultOf(kForSale), 0) << "that has been seen";
  Pay(8);
  Pay(8);
  Open("WelfareView", "成长基金");
  EXPECT_TRUE(Shows("练习钱包：170元"));
  EXPECT_FALSE(Shows("60元"));
  Open("VipMallView", "练习储值");
  AddYuan(Me(), 400);
  for (int i = 0; i < 4; ++i) Pay(4);
  EXPECT_TRUE(Shows("升到VIP8：可领取特权礼包"));  // it allows no more than the one before
  const double gold = Gold();
  for (const int level : {1, 2, 1, 9}) for_caller().Send("s_get_func_reward", {level});
  for (const int buyers : {1, 2}) for_caller().Send("s_get_global_func_reward", {buyers});
  Seconds(0.5);
  EXPECT_EQ(Gold(), gold + 100 + 20);
}

TEST_F(PayTest, NobodySeesASumThatHeCouldNotReachInTime) {
  LogIn("level15");
  Open("SevenActivityView", "每日特惠");
  EXPECT_TRUE(Shows("需VIP2"));  // for which he has just enough
  AddYuan(Me(), -1);
  Seconds(0.3);
  EXPECT_FALSE(Shows("需VIP2"));
  Open("WelfareView", "累计充值");
  EXPECT_TRUE(Shows("累计储值880钻石"));
  EXPECT_FALSE(Shows("累计储值4000钻石"));
  AddYuan(Me(), 400);
  Pay(1);
  EXPECT_TRUE(Shows("累计储值4000钻石"));
}

}  // namespace
