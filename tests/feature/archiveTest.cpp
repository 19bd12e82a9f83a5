#include "combat/battle/stage/stageRecords.h"
#include "feature/badge.h"
#include "feature/raisingFixture.h"
#include "record/mercenaryMgr.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"

namespace {

constexpr int kTold = 35001, kItsStage = 102, kItsPage = 6, kNewStory = 3;

class ArchiveTest : public RaisingTest {
 protected:
  void Open() {
    uiMgr().Show("MercenarynewView", {kTold, kItsPage});
    Seconds(0.7);
  }
};

TEST_F(ArchiveTest, AStoryOpensWithItsStageAndIsMarkedUntilItIsRead) {
  StageRecords().stages.erase(kItsStage);
  Open();
  EXPECT_TRUE(Shows("首次通关"));
  uiMgr().CloseAllUi();
  StageRecords().stages[kItsStage].Score = 1;
  MercenaryMgr().PassStageHandle(kItsStage);
  Seconds(2);
  EXPECT_TRUE(RedDotMgr().ResultOf(kNewStory));
  Open();
  EXPECT_TRUE(Shows("从不走城门"));
  Seconds(2);
  EXPECT_FALSE(RedDotMgr().ResultOf(kNewStory));
}

TEST_F(ArchiveTest, EachWritesOnceADayAndLikesEachCommentOnce) {
  constexpr int kGuard = 1010;
  Open();
  EXPECT_TRUE(Shows("请她走城门"));  // a resident
  Ask("s_mercenary_comment", {kTold, " \n "});
  EXPECT_TRUE(Shows("请先写下评论"));
  Ask("s_mercenary_comment", {kTold, "第一句\n[m5]第二句"});
  EXPECT_TRUE(Shows("第二句"));
  Ask("s_mercenary_comment", {kTold, "再来一句"});
  EXPECT_TRUE(Shows("今天已经评论过"));
  EXPECT_FALSE(Shows("再来一句"));
  AskTwice("s_mercenary_comment_like", {kTold, kGuard});
  EXPECT_TRUE(Shows("赞 1"));
  Ask("s_mercenary_comment_like", {kTold, UserMgr().HEROUID});
  EXPECT_FALSE(Shows("赞 2"));
  client.host.time.SetWall(client.host.time.Wall() + 2 * 86400);
  Ask("s_mercenary_comment", {kTold, "又是新的一天"});
  EXPECT_TRUE(Shows("又是新的一天"));
  EXPECT_FALSE(Shows("第一句"));
}

}  // namespace
