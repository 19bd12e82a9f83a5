#include "base/timeMgr.h"
#include "combat/battle/stage/stageRow.h"
#include "feature/activity/activityRows.h"
#include "feature/activity/lottery.h"
#include "feature/activity/schedule.h"
#include "feature/activity/sevenDay.h"
#include "feature/activity/welfare.h"
#include "record/item/bag.h"
#include "sim/practice/caller.h"
#include "sim/practiceFixture.h"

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
    Tap("获得物品");
    Seconds(0.5);
  }
  Caller& Account() { return *practiceServer().Find(UserMgr().HEROUID); }
};

TEST_F(RewardsTest, LoginDaysSigningInGoalsAndOffersPayWhatTheirRowsSay) {
  LogIn();
  const clsUserData& hero = *UserMgr().Hero();
  double money = hero.GetMoney(), gold = hero.GetGold();
  Open("AddLoginRewardView");
  Take("领取");  // of the sixth day, the last that has come
  EXPECT_EQ(hero.GetMoney(), money += 15000);
  EXPECT_EQ(hero.GetGold(), gold += 120);
  EXPECT_TRUE(sevenDay().IsGetRewardByDay(6));

  Open("WelfareView");
  Take("签到");
  EXPECT_EQ(hero.GetMoney(), money += 10000);  // doubled from VIP 1 on

  Open("AchievementView");
  EXPECT_TRUE(Shows("3名伙伴进阶到1阶"));
  Take("领取");
  EXPECT_EQ(hero.GetGold(), gold += 10);
  EXPECT_TRUE(Shows("3名伙伴进阶到2阶"));

  Open("SevenActivityView", {"第1天"});
  Take("领取");
  EXPECT_EQ(hero.GetGold(), gold += 10);
  EXPECT_EQ(hero.GetMoney(), money += 5000);

  Tap("每日特惠");
  const double held = bag().GetItemAmountByItemId(45024);
  Take("购买");
  EXPECT_EQ(hero.GetGold(), gold -= 400);
  EXPECT_EQ(bag().GetItemAmountByItemId(45024), held + 10);
}

TEST_F(RewardsTest, AWinMovesTheGoalsThatCountIt) {
  LogIn();
  practiceServer().Raise(Account(), StageWon{StageRow::kTable.At(101), 3});
  Seconds(0.5);
  Open("AchievementView", {"冒险"});
  EXPECT_TRUE(Shows("9/50"));
  Open("WelfareView", {"目标奖励"});
  EXPECT_TRUE(Shows("主线次数 1/10"));
}

TEST_F(RewardsTest, EveryTenthDrawIsCountedDownAndAFreeOneComesAfterTwoDays) {
  constexpr int kTwoDays = 2880 * 60;
  LogIn();
  EXPECT_EQ(lottery().GetLotterytenSignCount(Lottery::COMMON), 0);
  for (const auto& [times, left] : {std::pair(0, 10), std::pair(13, 7), std::pair(20, 10)}) {
    const double due = TimeMgr().GetTime() + (times ? 60 : 0);
    serverMessages().Handle(
        "c_lottery_ten_data",
        {Table::List({Table{{"Type", 1}, {"Times", times}, {"LastTime", due - kTwoDays}}})});
    EXPECT_EQ(lottery().GetLotterytenSignCount(Lottery::COMMON), left);
    EXPECT_EQ(lottery().HasFreeTime(), times == 0);
  }
}

// Sunday is the first day that the C library counts.
TEST_F(RewardsTest, WindowsOpenAndCloseAtFive) {
  const auto at = [](int month, int day, int hour, int minute) {
    std::tm date{};
    date.tm_year = 126;
    date.tm_mon = month - 1;
    date.tm_mday = day;
    date.tm_hour = hour;
    date.tm_min = minute;
    return static_cast<double>(host().time.FromLocal(date));
  };
  const double opened = at(6, 3, 12, 0);  // a Wednesday
  const auto isOpen = [&](int id, double now) {
    const ActivityRow::Window window = ActivityRow::kTable.At(id).At(now, opened);
    return window.begin <= now && now <= window.end;
  };
  constexpr int kWeekend = 100157, kSevenDays = 100111;
  for (const int week : {0, 7, 14}) {
    EXPECT_FALSE(isOpen(kWeekend, at(6, 6 + week, 4, 59)));
    EXPECT_TRUE(isOpen(kWeekend, at(6, 6 + week, 5, 0)));
    EXPECT_TRUE(isOpen(kWeekend, at(6, 8 + week, 4, 59)));
    EXPECT_FALSE(isOpen(kWeekend, at(6, 8 + week, 5, 0)));
  }
  EXPECT_TRUE(isOpen(kSevenDays, at(6, 10, 4, 59)));
  EXPECT_FALSE(isOpen(kSevenDays, at(6, 10, 5, 0)));
}

// ---- What opens by itself

struct Pushed {
  int level;
  Vec2 button;       // that closes the first panel
  const char* next;  // what follows; null = no panel opens at all
};

constexpr Vec2 kKnow{640, 500}, kCross{950, 190};

class LoginPushTest : public PracticeTest, public testing::WithParamInterface<Pushed> {};

TEST_P(LoginPushTest, PanelsOpenOneByOneFromLevelFiveOn) {
  const auto [level, button, next] = GetParam();
  TapEnter("newcomer");
  Caller* account = nullptr;
  ASSERT_TRUE(Until([&] { return (account = practiceServer().Find("newcomer")); }));
  account->role.Set("Level", level);
  ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  Seconds(1);
  EXPECT_EQ(Shows("知道了"), next != nullptr);
  if (!next) return;
  Tap(button);
  Seconds(0.5);
  EXPECT_TRUE(Shows(next));
  EXPECT_EQ(uiMgr().IsUiShow("WelfaceFirstRewardFrame"), button == kCross);
}

// After the cross only the daily welfare comes.
INSTANTIATE_TEST_SUITE_P(Levels, LoginPushTest,
                         testing::Values(Pushed{4}, Pushed{5, kKnow, "登录有礼"},
                                         Pushed{5, kCross, "首充奖励"}));

}  // namespace
