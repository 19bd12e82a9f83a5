#include "feature/guide/guideMgr.h"

#include "feature/quest/taskMgr.h"
#include "screen/view/popupMgr.h"
#include "sim/practiceFixture.h"

namespace {

// A newcomer whom nobody has shown around yet.
class GuideTest : public PracticeTest {
 protected:
  static constexpr Vec2 kMail{1236, 196};  // its button

  GuideTest() {
    std::string table = *client.host.files.Read("script/setting/practice.cfg");
    const std::string_view field = "FinishDrama = 4, Guided = true";
    Write("practice", table.replace(table.find(field), field.size(), "FinishDrama = 4"));
    LogIn("newcomer");
  }
};

TEST_F(GuideTest, EachSetOffersItsNextRank) {
  const struct {
    clsGuideMgr::Counts done;
    int first;
  } cases[] = {
      {{}, 1000},
      {{{1000, 0}}, 1000},             // begun
      {{{1001, 1}}, 1002},             // the ranks between them do not exist
      {{{1000, 1}, {1009, 1}}, 1010},  // whatever was left out before
      {{{9999, 1}}, 1000},
  };
  for (const auto& [done, first] : cases) {
    const auto due = clsGuideMgr::DueGuides(done);
    ASSERT_EQ(due.size(), 4u);
    EXPECT_EQ(due.front()->id, first);
  }
}

TEST_F(GuideTest, OnlyTheTargetCanBeTapped) {
  Seconds(0.6);
  ASSERT_TRUE(Shows("欢迎来到晨星镇，newcomer"));
  Tap({640, 360});
  Seconds(0.5);
  EXPECT_TRUE(Shows("点击任务"));
  Tap(kMail);
  Seconds(1);
  EXPECT_FALSE(uiMgr().IsUiShow("MailView"));
  Tap("初来乍到");
  EXPECT_TRUE(Until([this] { return Shows("哟，生面孔"); }));
  Seconds(1);
  EXPECT_FALSE(Shows("点击任务"));
}

TEST_F(GuideTest, APopUpIsNotCovered) {
  Tap({640, 360});
  Seconds(0.5);
  serverMessages().Handle("c_funcopen_info", {25, 1});
  Seconds(0.5);
  EXPECT_FALSE(Shows("点击任务"));
  Tap("知道了");
  Seconds(1);
  EXPECT_FALSE(Shows("知道了"));
  EXPECT_TRUE(Shows("欢迎来到晨星镇"));  // it goes on
}

TEST_F(GuideTest, AHintBlocksNothing) {
  guide().UpdateGuideData(Table::List({1032}), Table::List({1}));  // the main line is over
  Table features;
  for (const int id : {16, 25}) features.Push(Table{{"id", id}, {"status", 1}});
  serverMessages().Handle("c_funcopen_list", {features});
  guide().CheckGuide(true);
  Seconds(0.5);
  EXPECT_TRUE(Shows("竞技场开放了"));
  Tap(kMail);
  EXPECT_TRUE(Until([] { return uiMgr().IsUiShow("MailView"); }, 2));
  Seconds(0.5);
  EXPECT_FALSE(Shows("竞技场开放了"));
  uiMgr().ReleaseMailView();
  Seconds(0.5);
  EXPECT_TRUE(Shows("竞技场开放了"));
  Tap({1118, 500});
  Seconds(1);
  EXPECT_TRUE(uiMgr().IsUiShow("MethodView"));
  uiMgr().ReleaseMethodView();
  Seconds(1);
  EXPECT_FALSE(Shows("竞技场开放了"));
}

class GuideHistoryTest : public GameTest {
 protected:
  void Tell(int TaskId, int Status) {
    Say("c_task_info_update", {1, Table{{"Id", TaskId},
                                        {"Type", int{TASK_TYPE_MAIN}},
                                        {"Status", Status},
                                        {"LoopTimes", 0},
                                        {"Cond", Table()}}});
  }
  void Look() {
    Say("c_receive_ping_time", {0, 0});  // the link is alive
    popupMgr().ClearUpPopup();           // and the rewards have been seen
    guide().LookAgain();
    Frames(2);
    for (const std::string& request : Sent()) {
      if (request.starts_with("s_guide_finish")) Say("c_guide_finish", {Table(), Table()});
    }
  }
};

TEST_F(GuideHistoryTest, TheMainLineGoesOnWhateverWasMissed) {
  LogIn();
  Enter(kCity);
  for (int history = 0; history < 40; ++history) {
    guide().ClearData();
    TaskMgr().ClearData();
    guide().UpdateGuideData({}, {});
    for (const QuestRow* quest = &QuestRow::kTable.At(10000); quest; quest = quest->Next.Find()) {
      for (int status = TASK_STATUS_ACC; status <= TASK_STATUS_END; ++status) {
        Tell(quest->id, status);
        if (client.host.time.Random(0, history) == 0) Look();
      }
    }
    Look();  // the last request may still be without an answer
    Look();
    const auto& done = dynamic_cast<const clsGuideMgr&>(guide()).GetDoneIds();
    for (const GuideRow* const guide : clsGuideMgr::DueGuides(done)) {
      // The ring will come again, and the arena opens at a higher level.
      EXPECT_TRUE(guide->id == 1025 || guide->id == 2001) << guide->id << ' ' << history;
    }
  }
}

}  // namespace
