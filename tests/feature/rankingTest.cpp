#include "feature/ranking.h"

#include "combat/battle/stage/stageRow.h"
#include "feature/badge.h"
#include "feature/guild/dungeonRow.h"
#include "feature/titles.h"
#include "screen/view/views.h"
#include "sim/practice/stages.h"
#include "sim/practiceFixture.h"

namespace {

using RankingTest = PracticeTest;

int CountRequests(const Lines& log) {
  return static_cast<int>(std::ranges::count_if(
      log, [](const std::string& line) { return line.starts_with("[s_reqtoplist_page]"); }));
}

TEST_F(RankingTest, APageIsAskedForOnceAMinute) {
  LogIn();
  ShowBillboardView();
  Seconds(1);
  EXPECT_TRUE(Shows("远山") && Shows("旅人"));
  EXPECT_EQ(CountRequests(log), 1);
  Tap("等级榜");
  Seconds(1);
  Tap("战力榜");
  Seconds(1);
  EXPECT_EQ(CountRequests(log), 2);
  Seconds(60);
  Tap("战力榜");
  Seconds(1);
  EXPECT_EQ(CountRequests(log), 3);
}

TEST_F(RankingTest, StarsAreCounted) {
  LogIn();
  ShowBillboardView();
  Seconds(1);
  Tap("关卡榜");
  Seconds(1);
  EXPECT_THAT(Texts(), testing::IsSupersetOf({"旅人", "6"}));
}

TEST_F(RankingTest, WhatIsWonTogetherIsRanked) {
  LogIn();
  ShowBillboardView();
  Seconds(1);
  Tap("公会副本榜");
  Seconds(1);
  EXPECT_TRUE(Shows("还没有人上榜"));
  const StageRow& stage = StageRow::kTable.At(GuildDungeonRow::StageAt({1, 2}));
  practiceServer().Raise(*practiceServer().Find(UserMgr().HEROUID), StageWon{stage, 3});
  Seconds(61);
  Tap("公会副本榜");
  Seconds(1);
  EXPECT_THAT(Texts(), testing::IsSupersetOf({"旅人", "难度二", "我第1名"}));
}

TEST_F(RankingTest, ANameOfDigitsStaysAsItIs) {
  LogIn("007");
  ShowBillboardView();
  Seconds(1);
  EXPECT_THAT(Texts(), Contains("007"));
}

TEST_F(RankingTest, TheStrongestOfANewServerWinATitleOnItsSeventhDay) {
  constexpr int kFirst = 58;
  LogIn("level60");
  ShowFightingRankView();
  Seconds(1);
  EXPECT_TRUE(Shows("第1名   灯火可亲"));
  Seconds(130);  // its window is drawn anew each minute
  EXPECT_TRUE(Shows("第1名   灯火可亲"));
  const auto daysLater = [&](int days) {
    client.host.time.SetWall(host().time.Wall() + days * 24 * 3600);
    Seconds(1);
    return titles().Get().HonorList.contains(kFirst);
  };
  EXPECT_FALSE(daysLater(5));
  EXPECT_TRUE(daysLater(1));
}

TEST_F(RankingTest, ATitleThatIsWonMeanwhileIsNewToWhoComesBack) {
  constexpr int kNewTitle = 323;
  LogIn("level60");
  for (const int days : {0, 7}) {
    Tap("设置", 40);
    Seconds(0.5);
    Tap("切换账号");
    Seconds(1);
    client.host.time.SetWall(host().time.Wall() + days * 24 * 3600);
    LogIn("level60");
    Seconds(3);
    EXPECT_EQ(RedDotMgr().ResultOf(kNewTitle), days ? 1 : 0);
  }
}

TEST_F(RankingTest, ATitleIsNewToWhoHasEndedTheGameInAStage) {
  constexpr int kNewTitle = 323;
  LogIn();
  {
    const Client::Scope there(Join("level60").client);
    for_caller().Send("s_start_chapterstage", {98, 0});
  }
  Both(1);
  other.reset();
  client.host.time.SetWall(host().time.Wall() + 7 * 24 * 3600);
  Seconds(1);
  const Client::Scope there(Join("level60").client);
  EXPECT_EQ(RedDotMgr().ResultOf(kNewTitle), 1);
}

TEST_F(RankingTest, ATitleThatIsWonInAStorysTownIsNewOnce) {
  constexpr int kNewTitle = 323;
  UseCable();
  LogIn("level60");
  for_caller().Send("s_wizcmd", {"$story 1"});
  ASSERT_TRUE(Until([] { return sceneMgr().IsCurScene("MiniScene"); }));
  Seconds(2);
  for_caller().Send("s_wizcmd", {"$level 70"});
  Seconds(1);
  EXPECT_EQ(RedDotMgr().ResultOf(kNewTitle), 1);
  for_caller().Send("s_leave_mini_city");
  ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene(); }));
  Seconds(2);
  titles().See();
  CutAt("c_get_strengthen_info", false, [] { for_caller().Send("s_get_strengthen_info"); });
  EXPECT_EQ(RedDotMgr().ResultOf(kNewTitle), 0);
}

TEST(Ranking, ADifficultyIsNamedInWords) {
  const std::pair<Value, const char*> names[] = {
      {7, "难度七"},      {10, "难度十"},   {13, "难度十三"}, {20, "难度二十"},
      {25, "难度二十五"}, {"30", "难度30"}, {0, "难度0"},     {{}, "暂无数据"}};
  for (const auto& [value, name] : names) EXPECT_EQ(clsToplistMgr::Num2String(value), name);
}

}  // namespace
