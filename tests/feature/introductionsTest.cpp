#include "feature/growth/companionBadges.h"
#include "feature/growth/introductions.h"
#include "feature/raisingFixture.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"
#include "sim/practice/activity/goals.h"
#include "sim/practice/ledger.h"

namespace {

using IntroductionsTest = RaisingTest;

TEST_F(IntroductionsTest, WhoHasDoneWhatIsAskedForFetchesItOnce) {
  constexpr int kFirst = 1, kItsFragment = 53012, kMainStages = 1;
  Ask("s_mer_rec_get", {kFirst});
  EXPECT_EQ(Held(kItsFragment), 0);
  EXPECT_EQ(introductions().Current()->id, kFirst);

  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  me.State<Ledger>().clears[kMainStages] = 7;
  me.server.Raise(me, GoalsMoved{});
  uiMgr().Show("QinShiRecView");
  Seconds(0.7);
  ASSERT_TRUE(Shows("7/7"));
  Tap("领取");
  Seconds(1);
  EXPECT_GT(Held(kItsFragment), 0);  // he is here already
  EXPECT_EQ(introductions().Current()->id, kFirst + 1);
  const double held = Held(kItsFragment);
  Ask("s_mer_rec_get", {kFirst});
  EXPECT_EQ(Held(kItsFragment), held);
}

TEST_F(IntroductionsTest, AStrangerLeadsToHisOwn) {
  constexpr int kStranger = 35005;
  uiMgr().Show("MercenarynewView", {kStranger});
  Seconds(0.5);
  Tap("认识一下");
  Seconds(0.5);
  EXPECT_TRUE(uiMgr().IsUiShow("YaoShiRecView"));
}

TEST_F(IntroductionsTest, AStrangerWhoseGiftWaitsCanJoin) {
  constexpr int kStranger = 35005, kTrials = 4;
  EXPECT_FALSE(CanJoin(kStranger));
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  me.State<Ledger>().clears[kTrials] = 10;
  me.server.Raise(me, GoalsMoved{});
  Seconds(0.1);
  EXPECT_TRUE(CanJoin(kStranger));
}

}  // namespace
