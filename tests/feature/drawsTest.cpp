// The time exploration, draws of equipment, merged servers, and how many activities there are.

#include <set>

#include "feature/activity/activityRows.h"
#include "feature/activity/schedule.h"
#include "feature/activity/welfareRows.h"
#include "feature/badge.h"
#include "feature/worn/relics.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "screen/view/views.h"
#include "sim/practice/account.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/quests.h"
#include "sim/practiceFixture.h"

namespace {

constexpr int kCloak = 4009, kPart = 4109;  // the first edition's best, and what it is made of

class DrawsTest : public PracticeTest {
 protected:
  void At(double time) {
    client.host.time.SetWall(static_cast<std::int64_t>(time));
    Seconds(1);
  }
  void Later(int days) { At(static_cast<double>(client.host.time.Wall()) + days * 24 * 60 * 60); }
  Account& Me() { return *practiceServer().Find(UserMgr().HEROUID); }
  double Gold() { return Me().Get("Gold"_n); }
  static double Held(int item) { return bag().GetItemAmountByItemId(item); }
  void Ask(const char* request, const std::vector<Value>& fields = {}) {
    for_caller().Send(request, Args(fields));
    Seconds(0.2);
  }
  int Mails(std::string_view title) {
    uiMgr().CloseAllUi();
    uiMgr().Show("MailView");
    Seconds(0.5);
    const Lines texts = Texts();
    uiMgr().CloseAllUi();
    return static_cast<int>(std::ranges::count(texts, title));
  }
};

TEST_F(DrawsTest, EachExplorationIsAStepTowardsItsBestPrize) {
  constexpr int kBadge = 89, kDraws = 5;
  Later(14);
  LogIn();
  Me().Give(ItemRow::kDiamonds, 10'000);
  Seconds(1);
  EXPECT_EQ(RedDotMgr().ResultOf(kBadge), 1);
  double gold = Gold();
  Ask("s_lottery_fashion", {1});
  EXPECT_EQ(Gold(), gold);  // the first of the day
  Ask("s_lottery_fashion", {1});
  EXPECT_EQ(Gold(), gold -= 120);
  Ask("s_lottery_fashion", {2});
  Ask("s_lottery_fashion_exchange", {1});  // too early
  EXPECT_EQ(Gold(), gold);
  for (int i = 0; i < 8; ++i) Ask("s_lottery_fashion", {kDraws});
  EXPECT_EQ(Gold(), gold - 8 * 540);

  const double cloaks = Held(kCloak), parts = Held(kPart);
  for (int i = 0; i < 2; ++i) {  // of 420 points
    Ask("s_lottery_fashion_exchange", {2});
    EXPECT_EQ(Held(kCloak), cloaks + 1);
    EXPECT_EQ(Held(kPart), parts + 10);
  }
  Later(1);
  gold = Gold();
  Ask("s_lottery_fashion", {1});
  EXPECT_EQ(Gold(), gold);
  Later(-1);
  Ask("s_lottery_fashion", {1});
  EXPECT_EQ(Gold(), gold - 120);
}

// The server has acted, whatever its client has heard of it.
TEST_F(DrawsTest, ACutAtTheAnswerDrawsAndPaysOnce) {
  Later(14);
  UseCable();
  LogIn();
  const double gold = Gold();
  CutAt("c_lottery_fashion", true,
        [this] { networkMgr().SendPto("s_lottery_fashion"_n, {"c_lottery_fashion"_n}, {}, {5}); });
  EXPECT_EQ(Gold(), gold - 540);
  uiMgr().Show("OriginView", {"积分奖励"});
  Seconds(0.5);
  EXPECT_TRUE(Shows("50/100"));
  EXPECT_TRUE(Shows("免费"));
}

TEST_F(DrawsTest, PointsOfAnExplorationLastAndWhatTheyHaveEarnedComesByMail) {
  constexpr const char* kMail = "时空探索奖励";
  Later(14);
  LogIn();
  Me().Give(ItemRow::kDiamonds, 10'000);
  for (int i = 0; i < 3; ++i) Ask("s_lottery_fashion", {5});
  EXPECT_EQ(Mails(kMail), 0);
  uiMgr().Show("OriginView");
  Later(7);
  EXPECT_TRUE(Shows("本期已结束") && !Shows("探索1次"));
  uiMgr().CloseAllUi();
  Seconds(0.5);
  EXPECT_FALSE(Shows("时空探索"));
  const double gold = Gold();
  Ask("s_lottery_fashion", {5});
  EXPECT_EQ(Gold(), gold);
  EXPECT_EQ(Mails(kMail), 1);
  Later(21);  // the next edition
  uiMgr().Show("OriginView");
  Seconds(0.5);
  Tap("积分奖励");
  Seconds(0.5);
  EXPECT_TRUE(Shows("150/400"));
  Ask("s_lottery_fashion_exchange", {1});  // which has come
  EXPECT_EQ(Held(53009), 0);
  EXPECT_EQ(Mails(kMail), 1);
}

TEST_F(DrawsTest, EquipmentIsDrawnOrBoughtAsItLies) {
  LogIn();
  Me().Give(ItemRow::kDiamonds, 10'000);
  ShowLotterytenMainView();
  Seconds(0.5);
  Tap("圣物抽取");
  Seconds(0.5);
  EXPECT_TRUE(Shows("1800#e002"));
  const auto purple = [] {
    return std::ranges::count_if(
        bag().GetItemByItemType({"防具"_n}),
        [](const Ref<clsItemData>& piece) { return piece->GetQuality() >= EquipGoods::kPurple; });
  };
  const auto before = purple();
  double gold = Gold();
  Ask("s_lottery_equip", {1});
  EXPECT_EQ(Gold(), gold);
  Ask("s_lottery_equip", {1});
  EXPECT_EQ(Gold(), gold -= 200);
  Ask("s_lottery_equip", {10});
  EXPECT_EQ(Gold(), gold -= 1800);
  EXPECT_GT(purple(), before);

  Table pool;
  UserHub().AddEvent("test", {"c_lottery_ten_equip_pool_data"},
                     [&](const Raised& event) { pool = event[0].AsTable(); });
  Ask("s_lottery_equip_refresh");
  EXPECT_EQ(Gold(), gold -= 20);
  ASSERT_EQ(pool.Count(), 8u);
  const int rune = pool[8]["ItemId"_n].Int();
  Ask("s_lottery_equip_shop_buy", {8, pool[1]["ItemId"_n]});  // what lies elsewhere
  Ask("s_lottery_equip_shop_buy", {9, rune});
  EXPECT_EQ(Gold(), gold);
  const double runes = Held(rune);
  for (int i = 0; i < 2; ++i) Ask("s_lottery_equip_shop_buy", {8, rune});
  EXPECT_EQ(Gold(), gold - 600);
  EXPECT_EQ(Held(rune), runes + 1);
  UserHub().RemoveEvent("test");

  while (Shows("获得物品")) {
    Tap("获得物品");
    Seconds(0.5);
  }
  Tap(Vec2{1180, 56});
  Seconds(0.5);
  EXPECT_TRUE(Shows("招募十次") && !Shows("抽取10次"));
}

TEST_F(DrawsTest, RelicsAreCheaperWhileTheirOfferRuns) {
  Later(17 + 14);
  LogIn("veteran");
  const double gold = Gold();
  Ask("s_lottery_gene", {1});
  EXPECT_EQ(Gold(), gold - 40);
  EXPECT_EQ(RedDotMgr().ResultOf(309), 1);
  Later(3);
  Ask("s_lottery_gene", {1});
  EXPECT_EQ(Gold(), gold - 40 - 50);
  EXPECT_EQ(relics().GetDrawDiscount(), 100);
}

TEST_F(DrawsTest, MergedServersRewardLoginsAndSellTheirPacksOnceADay) {
  constexpr int kLogins = ActivityEntry::kLogins;
  Later(35);
  LogIn();
  Me().Give(ItemRow::kDiamonds, 2000);
  EXPECT_TRUE(Shows("合服"));
  double gold = Gold();
  Ask("s_act_combined_server_achieve_get_reward", {kLogins, 2});
  EXPECT_EQ(Gold(), gold);
  for (int i = 0; i < 2; ++i) Ask("s_act_combined_server_achieve_get_reward", {kLogins, 1});
  EXPECT_EQ(Gold(), gold += 88);
  for (int i = 0; i < 2; ++i) Ask("s_act_combined_server_buy", {1});
  EXPECT_EQ(Gold(), gold -= 888);
  Later(1);
  gold = Gold();
  Ask("s_act_combined_server_buy", {1});
  EXPECT_EQ(Gold(), gold - 888);
  Later(7);
  EXPECT_FALSE(Shows("合服"));
  EXPECT_EQ(Mails("合服活动奖励"), 1);  // for the second day
}

TEST_F(DrawsTest, TheRaceForPowerEndsOnItsEighthEvening) {
  Later(35);
  LogIn("level50");
  const ActivityRow& activity = *RunningActivity(Me(), Schedule::kMerged);
  const double begin = activity.At(PracticeServer::Now(), practiceServer().OpenTime()).begin;
  const double end = ActivityRow::MomentOf(begin, MergedRace::kTable.At(1).AwardTime);
  At(end - 60);
  EXPECT_EQ(Mails("战力冲刺奖励"), 0);
  At(end);
  for (int minute = 0; minute < 3; ++minute) Seconds(60);
  EXPECT_EQ(Mails("战力冲刺奖励"), 1);
  EXPECT_EQ(Mails("冲刺排行奖励"), 1);
  Later(1);
  EXPECT_EQ(Mails("战力冲刺奖励"), 1);
}

// Double income, the battles of the factions and the dinner have nothing to claim.
TEST_F(DrawsTest, OnEachDayTwoToFourActivitiesRun) {
  constexpr double kDay = 24 * 60 * 60;
  constexpr int kDays = 400, kLeast = 2, kMost = 4, kOpening = 14;
  const double opened = 1'800'000'000;
  for (int day = 1; day <= kDays; ++day) {
    const double now = opened + (day - 1) * kDay;
    std::set<int> running;
    for (const ActivityRow& row : ActivityRow::kTable) {
      const ActivityRow::Window window = row.At(now, opened);
      constexpr int kNothingToClaim[] = {Schedule::kDoubleIncome, Schedule::kCampBattle,
                                         Schedule::kDinner};
      if (std::ranges::count(kNothingToClaim, row.Sort)) continue;
      if (window.begin <= now && now <= window.end) running.insert(row.Sort);
    }
    EXPECT_GE(running.size(), kLeast) << day;
    running.erase(Schedule::kReturn);  // who has come back has that one for 14 days of his own
    EXPECT_LE(running.size(), day <= kOpening ? kMost : kMost - 1) << day;
  }
}

}  // namespace
