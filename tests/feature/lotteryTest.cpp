#include "feature/activity/lottery.h"

#include "base/timeMgr.h"
#include "record/item/bag.h"
#include "screen/view/views.h"
#include "sim/practice/account.h"
#include "sim/practiceFixture.h"

namespace {

constexpr int kSpearman = 35001;

class LotteryTest : public PracticeTest {
 protected:
  void Open(const std::string& account) {
    LogIn(account);
    ShowLotterytenMainView();
    Seconds(0.5);
  }
  // Also closes what tells of it.
  void Draw(std::string_view button) {
    Tap(button);
    Tap("确定");
    Seconds(1);
    for (const std::string_view told : {"获得物品", "知道了"}) {
      if (Shows(std::string(told))) Tap(told);
      Seconds(1);
    }
  }
  static bool HasJoined() { return !!UserMgr().Hero()->FindMercenary(kSpearman); }
  static double Fragments() {
    double all = 0;
    for (int id = 53001; id < 53100; ++id) all += bag().GetItemAmountByItemId(id);
    return all;
  }
};

TEST_F(LotteryTest, TheFirstTenDrawsAreFreeAndBringACompanion) {
  Open("newcomer");
  EXPECT_TRUE(lottery().IsFirstLotteryTen());
  EXPECT_FALSE(HasJoined());
  Draw("招募十次");
  EXPECT_TRUE(HasJoined());
  EXPECT_FALSE(lottery().IsFirstLotteryTen());
  const double fragments = Fragments();
  EXPECT_GE(fragments, 10 + 8);

  Tap("招募十次");  // which he can't pay for
  Tap("确定");
  Seconds(0.5);
  EXPECT_TRUE(Shows("钻石不足"));
  EXPECT_EQ(Fragments(), fragments);
}

TEST_F(LotteryTest, WhoHasJoinedAlreadyIsListedAsFragments) {
  Open("guest");
  const auto names = [this] { return std::ranges::count(Texts(), "烈风"); };
  const auto before = names();  // among all who may come
  Tap("招募十次");
  Tap("确定");
  Seconds(1);
  EXPECT_TRUE(Shows("获得物品") && Shows("烈风碎片"));
  EXPECT_EQ(names(), before);
}

TEST_F(LotteryTest, ASingleDrawIsFreeEveryTwoDaysAndElseTakesATicketOrDiamonds) {
  Open("guest");
  const auto held = [] {
    return std::pair(bag().GetItemAmountByItemId(DrawRow::kTicket), UserMgr().Hero()->GetGold());
  };
  practiceServer().Find("旅人")->Give(DrawRow::kTicket, 10);
  practiceServer().Find("旅人")->Give(DrawRow::kBetterTicket, 2);
  Seconds(0.5);
  for (const auto& [price, left] : {std::pair("免费", std::pair(10., 860.)),
                                    {"10招募券", {0, 860}},
                                    {"2高级招募券+100#e002", {0, 760}}}) {
    EXPECT_TRUE(Shows(price)) << price;
    Draw("招募一次");
    EXPECT_EQ(held(), left) << price;
  }
  EXPECT_TRUE(Shows("   48小时后免费"));
  constexpr int kTwoDays = 2 * 24 * 60 * 60;
  client.host.time.SetWall(client.host.time.Wall() + kTwoDays);
  TimeMgr().UpdateTimeData("System", 0, TimeMgr().GetTime() + kTwoDays);
  EXPECT_TRUE(lottery().HasFreeTime());
  Seconds(5);
  EXPECT_TRUE(Shows("免费") && !Shows("后免费"));
  Draw("招募一次");
  EXPECT_EQ(held(), std::pair(0., 760.));
}

TEST_F(LotteryTest, AnOfferMakesDrawsCheaper) {
  constexpr int kOfferRuns = 16 * 24 * 60 * 60;  // after the first day of the server
  client.host.time.SetWall(client.host.time.Wall() + kOfferRuns);
  Open("veteran");
  Draw("招募十次");
  ASSERT_TRUE(Shows("2160#e002   限时8折"));
  Draw("招募十次");
  EXPECT_EQ(UserMgr().Hero()->GetGold(), 12000 - 2160);
}

}  // namespace
