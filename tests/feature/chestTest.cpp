#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "feature/badge.h"
#include "feature/mail.h"
#include "host/gui/list.h"
#include "screen/view/views.h"
#include "sim/practice/account.h"
#include "sim/practiceFixture.h"

namespace {

constexpr int kMidlineBox = 50;  // a badge

class ChestTest : public PracticeTest {
 protected:
  // Wins a stage as its client tells it.
  void Win(int StageId, int stars) {
    for_caller().Send("s_start_chapterstage", {StageId, 0});
    ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && !loading().IsLoading(); }));
    for_caller().Send("s_finish_stage", {StageId, 30, stars});
    for_caller().Send("s_leave_chapterstage", {StageId, 1});
    ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
    Seconds(0.5);
  }
  void OpenTheBosses() {
    for (const int stage : {101, 102, 103}) Win(stage, 1);
  }
  void WinAllOf(int chapter) {
    for (const StageRow& stage : StageRow::kTable) {
      if (stage.ChapterID == chapter) Win(stage.id, 1);
    }
  }
  // What stands at a chest of the chapter.
  static std::string Stars(int step) {
    return std::to_string(ChapterRow::kTable.At(101).StarsFor(step)) + "星";
  }
  double Ask(Name request, std::initializer_list<Value> fields) {
    for_caller().Send(request, fields);
    Seconds(0.5);
    return UserMgr().Hero()->GetMoney();
  }
};

TEST_F(ChestTest, AThirdOfTheStarsOpensTheFirstChestOnce) {
  LogIn();
  const double money = UserMgr().Hero()->GetMoney();
  Seconds(3);
  EXPECT_EQ(RedDotMgr().ResultOf(kMidlineBox), 1);
  ShowStageView();
  Seconds(0.5);
  Tap("6/" + Stars(2), 40);
  EXPECT_TRUE(Shows("#e002 ×20"));  // what it will hold
  EXPECT_EQ(UserMgr().Hero()->GetMoney(), money);
  Tap(Stars(1), 40);
  Seconds(1);
  EXPECT_TRUE(Shows("获得物品"));
  EXPECT_EQ(UserMgr().Hero()->GetMoney(), money + 1000);
  Tap("获得物品");
  Seconds(1);
  EXPECT_EQ(RedDotMgr().ResultOf(kMidlineBox), 0);
  EXPECT_EQ(Ask("s_chapterstage_Reward", {101, 1}), money + 1000);
  EXPECT_TRUE(Shows("已经领取过了"));
  EXPECT_EQ(Ask("s_chapterstage_Reward", {101, 2}), money + 1000);
  EXPECT_TRUE(Shows("还没有达到领取条件"));
}

// The tab of elite stages is the one that is left, scrolled down.
TEST_F(ChestTest, WhoHasClearedAllIsLedToTheFirstFullOne) {
  LogIn();
  for (const StageRow& stage : StageRow::kTable) {
    if (stage.type != STAGE_ELITE_TYPE) StageRecords().stages[stage.id].Score = 3;
  }
  uiMgr().Show("StageView"_n, {0, "精英"});
  Seconds(0.5);
  List& list = dynamic_cast<clsCompBaseUI&>(*GetObjStageView()).Comp<List>("List");
  list.Scroll(-list.MaxScroll());
  Tap("主线");
  Seconds(0.5);
  EXPECT_TRUE(Shows(Stars(1)));
  EXPECT_EQ(list.Container()->GetPosition().y, 0);
}

// The list opens on the stage that is next, which has chests of its own.
TEST_F(ChestTest, ATapOnTheOpenPageLeadsToAFullOneOfAnotherChapter) {
  LogIn();
  for (const StageRow& stage : StageRow::kTable) {
    if (stage.ChapterID == 101) StageRecords().stages[stage.id].Score = 3;
  }
  ShowStageView({104});
  Seconds(0.5);
  EXPECT_FALSE(Shows(Stars(1)));
  const auto& rows = dynamic_cast<clsCompBaseUI&>(*GetObjStageView()).Rows("List");
  EXPECT_TRUE(rows[4]->Comp("Mark").IsVisible());  // the nearest of that chapter
  Tap("主线");
  Seconds(0.5);
  EXPECT_TRUE(Shows(Stars(1)));
}

TEST_F(ChestTest, AFullOneThatALaterVersionShutsComesByMail) {
  LogIn();
  OpenTheBosses();
  WinAllOf(102);
  const int mails = MailDataMgr().GetRewardMailCount();
  const std::string table = *client.host.files.Read("script/setting/stage/stage_cfg.cfg");
  const std::string_view others = "ChapterID = 103";
  std::string later = table;
  Write("stage/stage_cfg", later.replace(later.find(others), others.size(), "ChapterID = 102"));
  for (int login = 0; login < 2; ++login) {
    serverMessages().Handle("c_close_connection", {"已注销"});
    Seconds(1);
    LogIn();
    EXPECT_EQ(MailDataMgr().GetRewardMailCount(), mails + 1);
  }
  Write("stage/stage_cfg", table);
  Ask("s_chapterstage_box_reward", {102});
  EXPECT_TRUE(Shows("已经领取过了"));
}

TEST_F(ChestTest, ABossPaysForHisFirstFallAndTheChapterForAll) {
  LogIn();
  OpenTheBosses();
  const double refused = Ask("s_chapterstage_get_bossreward", {104});
  EXPECT_EQ(refused, UserMgr().Hero()->GetMoney());
  Win(104, 1);
  double money = UserMgr().Hero()->GetMoney();
  EXPECT_EQ(Ask("s_chapterstage_get_bossreward", {104}), money += 2000);
  EXPECT_EQ(Ask("s_chapterstage_get_bossreward", {104}), money);
  EXPECT_EQ(Ask("s_chapterstage_box_reward", {102}), money);
  WinAllOf(102);
  money = UserMgr().Hero()->GetMoney();
  EXPECT_EQ(Ask("s_chapterstage_box_reward", {102}), money + 10000);
}

}  // namespace
