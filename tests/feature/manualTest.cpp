#include "feature/manual.h"

#include "combat/battle/stage/stageRow.h"
#include "screen/view/views.h"
#include "sim/practice/stages.h"
#include "sim/practice/unlock.h"
#include "sim/practiceFixture.h"

namespace {

class ManualTest : public PracticeTest {
 protected:
  enum { kNotOpen, kOpen, kReady, kDone };

  static void Tell(const std::vector<int>& statuses) {
    Table list;
    for (const int status : statuses) {
      list.Push(Table{{"Status", status}, {"Targets", Table::List({0})}});
    }
    serverMessages().Handle("c_funcmanual_open", {list});
  }
};

TEST_F(ManualTest, TheCityAndTheViewBeginWithAnEntryOfTheirOwn) {
  EXPECT_EQ(ManualMgr().DecideMainSceneNum(), 0);
  const int last = static_cast<int>(ManualRow::kTable.Size());
  const struct {
    std::vector<int> statuses;
    int view, city;
    std::string hint;
  } cases[] = {
      {{kDone, kOpen, kReady, kNotOpen}, 3, 8, "7级开放"},  // in the order of their levels
      {{kDone, kDone, kDone, kDone, kDone, kNotOpen, kNotOpen, kDone, kDone}, 10, 10, "11级开放"},
      {{kDone, kOpen}, 3, 3, "6级开放"},  // those that are not told are not open
      {std::vector<int>(last, kDone), last, last, "已开放"},
  };
  for (const auto& [statuses, view, city, hint] : cases) {
    Tell(statuses);
    EXPECT_EQ(ManualMgr().DecideNum(), view);
    EXPECT_EQ(ManualMgr().DecideMainSceneNum(), city);
    EXPECT_EQ(ManualMgr().HintOf(ManualRow::kTable.At(city)), hint);
    EXPECT_EQ(ManualMgr().IsDone(), statuses == std::vector<int>(last, kDone));
  }
}

TEST_F(ManualTest, ANewcomerIsToldWhatOpensNextAndTakesAReward) {
  LogIn("newcomer");
  EXPECT_TRUE(Shows("公会") && Shows("4级开放"));
  Account& me = *practiceServer().Find("newcomer");
  OpenFeature(me, 25);
  practiceServer().Raise(me, StageWon{StageRow::kTable.At(98), 3});
  Seconds(0.5);
  Tap("知道了");
  Seconds(0.5);
  Tap("4级开放");
  Seconds(0.5);
  ASSERT_TRUE(uiMgr().IsUiShow("ManualView"));
  const double money = UserMgr().GetHeroMoney();
  Tap("领取");
  Seconds(1);
  EXPECT_EQ(UserMgr().GetHeroMoney(), money + 1000);
  EXPECT_TRUE(Shows("获得物品"));
  EXPECT_TRUE(Shows("已完成"));
  EXPECT_FALSE(Shows("领取"));
}

TEST_F(ManualTest, ASweepCountsAsAWin) {
  LogIn("newcomer");
  Account& me = *practiceServer().Find("newcomer");
  OpenFeature(me, 20);
  practiceServer().Raise(me, StageSwept{StageRow::kTable.At(98), 2});
  Seconds(0.5);
  Tap("知道了");
  ShowManualView();
  Seconds(0.5);
  EXPECT_TRUE(Shows("通关关卡 2/2"));
}

TEST_F(ManualTest, ARewardThatWasNotGivenCanBeAskedForAgain) {
  LogIn();
  Tell({kDone});
  serverMessages().Handle("c_funcmanual_getreward", {1, 0});
  EXPECT_EQ(ManualMgr().DecideNum(), 1);
  EXPECT_TRUE(Shows("奖励领取失败，请稍后再试"));
}

}  // namespace
