#include "city/board/explorePlayScene.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stageFrames.h"
#include "combat/simulation.h"
#include "feature/home/exploration.h"
#include "sim/practiceFixture.h"

namespace {

// On the board of the first map.
class BoardTest : public PracticeTest {
 protected:
  BoardTest() {
    UseCable();
    LogIn("veteran");
    GoToBoard();
  }

  void GoToBoard() {
    networkMgr().SendPto("s_enter_explore_scence", {"c_enter_place"}, {}, {1});
    EXPECT_TRUE(Until([] { return sceneMgr().IsCurScene("ExplorePlayScene") && global().Hero; }));
    Seconds(1);
  }
  void Explore() { Tap("探险"); }
  bool Has(std::string_view text) {
    return Until([&] { return Shows(text); }, 10);
  }
  // The reward frame of a box comes, and is closed.
  void TakeRewards() {
    ASSERT_TRUE(Has("获得物品"));
    Tap("点击屏幕继续");
    Seconds(0.5);
  }
  static int Progress() { return ExploreData().GetPlayMap().Progress(); }
  void OpenBoxes(int count) {
    for (int i = 0; i < count; ++i) {
      Explore();
      TakeRewards();
    }
  }
};

TEST_F(BoardTest, ARefusedBoxIsAskedForAgain) {
  faults.refuses = [](Name request) { return request == "s_explore_map_point"_n; };
  Explore();
  Seconds(3);
  EXPECT_EQ(Progress(), 0);
  faults.refuses = {};
  OpenBoxes(1);
  EXPECT_EQ(Progress(), 1);
}

TEST_F(BoardTest, AWalkThatIsBrokenOffBeginsAgain) {
  Explore();
  Frames(3);
  EXPECT_FALSE(Shows("探险"));
  client.host.Inject(input::KeyInput{'S', true});  // it has no stick, and so no keys to walk by
  Frames(5);
  client.host.Inject(input::KeyInput{'S', false});
  EXPECT_TRUE(BoundHero()->IsWalking());
  BoundHero()->CancelMoveTo();
  Seconds(0.5);
  EXPECT_TRUE(Shows("探险"));
  EXPECT_EQ(Progress(), 0);
  OpenBoxes(1);
  EXPECT_EQ(Progress(), 1);
}

TEST_F(BoardTest, ABoxWithoutRewardsHoldsNobodyUp) {
  faults.refuses = [](Name request) {
    if (request != "s_explore_map_point"_n) return false;
    const Table done{{"Map", 1}, {"Point", 1}, {"Status", 1}};
    serverMessages().HandleLocal("c_sync_map_proc_info", {Table::List({done})});
    serverMessages().HandleLocal("c_sync_map_rewardlist_info", {Table()});
    return true;
  };
  Explore();
  ASSERT_TRUE(Until([] { return Progress() == 1; }));
  Seconds(3);
  EXPECT_FALSE(Shows("获得物品"));
  Explore();
  EXPECT_FALSE(Shows("探险"));  // on the way to the next
}

TEST_F(BoardTest, ALostFightIsToldAndTheWayGoesOn) {
  OpenBoxes(3);
  Explore();
  ASSERT_TRUE(Has("遭遇对手"));
  EXPECT_TRUE(Shows("等级 40    战力 200000"));
  EXPECT_TRUE(Shows("落败时损失2000金币"));
  const double money = UserMgr().Hero()->GetMoney();
  Tap("挑战");
  ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && global().Hero; }));
  Seconds(2);
  EXPECT_TRUE(Shows("Lv.40远山"));
  for (const auto& [place, companion] : simulation().opponent["MercenaryInfo"_n]) {
    EXPECT_EQ(companion["MLevel"_n], 40);
    EXPECT_TRUE(companion["Counts"_n]);
  }
  CurBattle()->frames().ShowExitFrame();
  Tap("退出关卡");
  EXPECT_TRUE(Shows("落败会损失2000#e001"));
  Tap("确定");
  Seconds(4);
  Tap("点击屏幕继续");
  ASSERT_TRUE(Until([] { return sceneMgr().IsCurScene("ExplorePlayScene") && global().Hero; }));
  ASSERT_TRUE(Has("这次没能取胜"));
  EXPECT_TRUE(Shows("损失了2000金币"));
  EXPECT_EQ(UserMgr().Hero()->GetMoney(), money - 2000);
  Seconds(1);
  Tap("确定");
  Seconds(0.5);
  EXPECT_EQ(Progress(), 4);
  OpenBoxes(1);
  EXPECT_EQ(Progress(), 5);
}

TEST_F(BoardTest, WhoLogsOutInAFightHasLostItAndPays) {
  OpenBoxes(3);
  Explore();
  ASSERT_TRUE(Has("挑战"));
  const double money = UserMgr().Hero()->GetMoney();
  Tap("挑战");
  ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && global().Hero; }));
  Seconds(3);
  serverMessages().Handle("c_close_connection", {"已注销"});
  Seconds(1);
  LogIn("veteran");
  EXPECT_EQ(UserMgr().Hero()->GetMoney(), money - 2000);
  EXPECT_TRUE(Has("探险中落败，损失2000金币"));
}

TEST_F(BoardTest, AnOpponentWhomNobodyHasSeenIsStillThere) {
  OpenBoxes(3);
  Explore();
  ASSERT_TRUE(Has("挑战"));
  CutAt("c_explore_fight", true, [this] { Tap("挑战"); });
  GoToBoard();
  EXPECT_EQ(Progress(), 3);
}

// The request has its answer, and the way into the fight is lost.
TEST_F(BoardTest, WhoLosesTheLinkOnTheWayToAnOpponentMeetsHimAgain) {
  OpenBoxes(3);
  for (const char* const last : {"c_explore_fight", "c_enter_place", "c_stage_enter"}) {
    SCOPED_TRACE(last);
    Explore();
    ASSERT_TRUE(Has("挑战"));
    CutAt(last, false, [this] { Tap("挑战"); });
    ASSERT_TRUE(Until([] { return sceneMgr().IsCurScene("ExplorePlayScene") && global().Hero; }));
    Seconds(1);
    EXPECT_EQ(Progress(), 3);
  }
}

TEST_F(BoardTest, WhoComesBackGoesOnWhereHeWas) {
  OpenBoxes(2);
  networkMgr().SendPto("s_leave_explore_scence", {"c_leave_explore_scence"});
  ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && global().Hero; }));
  Seconds(1);
  GoToBoard();
  EXPECT_TRUE(Shows("进度 2/10") && Shows("剩余 8 次"));
  EXPECT_EQ(Present().size(), 9u);  // the hero, and what stands on the other points
}

TEST_F(BoardTest, TheWayGoesOnAfterABrokenLink) {
  OpenBoxes(1);
  const Lines before = World();
  client.host.link.Close();
  Seconds(5);
  EXPECT_EQ(World(), before);
  OpenBoxes(1);
  EXPECT_EQ(Progress(), 2);
}

TEST_F(BoardTest, WhoIsLedOutIsToldWhyInTheCity) {
  serverMessages().Handle("c_used_explore_times", {+EXPLORE_TOTAL_LIMIT});
  Tap("离开");
  ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  Seconds(0.5);
  EXPECT_TRUE(Shows("剩余探险次数不足，自动为您退出地图"));
}

TEST_F(BoardTest, ANewDayBeginsWhenTheBoardIsLeft) {
  OpenBoxes(1);
  host().time.SetWall(host().time.Wall() + 24 * 3600);
  OpenBoxes(1);
  EXPECT_EQ(Progress(), 2);
  networkMgr().SendPto("s_leave_explore_scence", {"c_leave_explore_scence"});
  ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && global().Hero; }));
  Seconds(1);
  EXPECT_EQ(ExploreData().GetRemainingTimes(), +EXPLORE_TOTAL_LIMIT);
  GoToBoard();
  EXPECT_TRUE(Shows("进度 0/10") && Shows("剩余 10 次"));
}

TEST_F(BoardTest, ALogoutLeavesNothingBehind) {
  OpenBoxes(1);
  serverMessages().Handle("c_close_connection", {"已注销"});
  ASSERT_TRUE(Until([] { return uiMgr().IsUiShow("LoginEnterView"); }));
  EXPECT_EQ(ExploreData().GetRemainingTimes(), +EXPLORE_TOTAL_LIMIT);
  EXPECT_EQ(Progress(), 0);
  LogIn("guest");
  EXPECT_TRUE(Shows("旅人"));
  EXPECT_FALSE(Shows("剩余 7 次"));
}

}  // namespace
