#include "feature/quest/taskMgr.h"
#include "sim/practiceFixture.h"

namespace {

using Mark = NpcQuestService::Mark;

class QuestTest : public PracticeTest {
 protected:
  static constexpr int kGrocer = 1016, kClerk = 1014;

  bool Becomes(int TaskId, int Status) {
    return Until([&] { return TaskMgr().CheckAllTaskStatus(TaskId, Status); }, 5);
  }
};

TEST_F(QuestTest, AMainQuestIsAcceptedTalkedAboutAndHandedIn) {
  LogIn("newcomer");
  ASSERT_TRUE(Becomes(10000, TASK_STATUS_ACC));
  EXPECT_EQ(TaskMgr().GetMark(kGrocer), Mark::Accept);
  TaskMgr().AccTask(10000);
  ASSERT_TRUE(Becomes(10000, TASK_STATUS_HAS));
  EXPECT_EQ(TaskMgr().GetMark(kGrocer), Mark::None);
  EXPECT_EQ(TaskMgr().GetMark(kClerk), Mark::Talk);
  TaskMgr().DialogFinish(10000, kClerk);
  ASSERT_TRUE(Becomes(10000, TASK_STATUS_SUB));
  const double money = UserMgr().GetHeroMoney();
  TaskMgr().SubTask(10000);
  ASSERT_TRUE(Becomes(10001, TASK_STATUS_ACC));
  EXPECT_TRUE(TaskMgr().IsDoneTask(10000));
  EXPECT_FALSE(TaskMgr().IsDoneTask(10001));
  EXPECT_EQ(UserMgr().GetHeroMoney(), money + 100);
}

}  // namespace
