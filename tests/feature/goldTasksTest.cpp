#include "feature/play/goldTasks.h"

#include "combat/battle/stage/stageRow.h"
#include "feature/quest/taskMgr.h"
#include "record/item/bag.h"
#include "sim/practice/quests.h"
#include "sim/practiceFixture.h"

namespace {

class GoldTasksTest : public PracticeTest {
 protected:
  GoldTasksTest() {
    UseCable();
    LogIn("level25");
    uiMgr().Show("RewardTaskView");
    Seconds(0.5);
  }
  std::vector<const GoldTaskRow*> Posted() {
    std::vector<const GoldTaskRow*> posted;
    for (const GoldTaskRow& row : GoldTaskRow::kTable) {
      if (Shows(row.name)) posted.push_back(&row);
    }
    return posted;
  }
  // Part of what a notice asks for, by stages that it takes.
  void Do(const GoldTaskRow& task, int count) {
    const QuestRow::Target& target = task.Cond.front();
    for (const StageRow& stage : StageRow::kTable) {
      if (target.Id ? stage.id != target.Id : stage.type != target.StageType) continue;
      CountForQuests(*practiceServer().Find(UserMgr().HEROUID), "通关", stage.id, count);
      return Seconds(0.3);
    }
  }
  static double Held(const GoldTaskRow& task) {
    return bag().GetItemAmountByItemId(task.GetRewards().front().item.Int());
  }
};

TEST_F(GoldTasksTest, ThreeOfTheDaysNoticesArePaidOnceEach) {
  const std::vector<const GoldTaskRow*> posted = Posted();
  ASSERT_EQ(posted.size(), 6u);
  for (const GoldTaskRow* const task : posted) Do(*task, task->Cond.front().Count);
  for (int paid = 0; paid < 3; ++paid) {
    const GoldTaskRow& task = *posted[paid];
    const double before = Held(task);
    const auto claim = [&] {
      networkMgr().SendPto("s_goldtask_reward", {"c_goldtask_update"}, {}, {task.id});
    };
    paid == 0 ? CutAt("c_goldtask_update", true, claim) : claim();
    Seconds(1);
    EXPECT_EQ(Held(task), before + task.GetRewards().front().Amount);
  }
  const double before = Held(*posted[3]);
  for_caller().Send("s_goldtask_reward", {posted[3]->id});
  Seconds(1);
  EXPECT_EQ(Held(*posted[3]), before);
}

TEST_F(GoldTasksTest, EachThatNamesAStageLeadsThere) {
  for (const GoldTaskRow& row : GoldTaskRow::kTable) {
    const StageRow* const stage = StageRow::kTable.Find(row.Cond.front().Id);
    if (!stage) continue;
    uiMgr().CloseAllUi();
    clsTaskData task;
    task.Type = TASK_TYPE_DAILY;
    task.Status = TASK_STATUS_HAS;
    task.Cond = {{row.Cond.front().Type, stage->id, 0}};
    task.Cfg = &row;
    TaskMgr().TaskGuide(&task);
    ASSERT_TRUE(Until([] { return uiMgr().IsUiShow("StageView"); }, 40)) << row.name;
    Seconds(0.5);
    EXPECT_TRUE(Shows(stage->name)) << row.name;
  }
}

TEST_F(GoldTasksTest, ThoseThatHaveBegunStayWhenOthersAreDrawn) {
  const std::vector<const GoldTaskRow*> posted = Posted();
  Do(*posted[0], 1);
  const double diamonds = UserMgr().Hero()->GetGold();
  for (const double price : {0, 20}) {
    Tap("更换");
    Seconds(0.3);
    if (price) Tap("确定");
    Seconds(1);
    const std::vector<const GoldTaskRow*> now = Posted();
    EXPECT_EQ(now.size(), 6u);
    EXPECT_TRUE(Shows(posted[0]->name));
    EXPECT_EQ(UserMgr().Hero()->GetGold(), diamonds - price);
    if (price) continue;
    for (std::size_t i = 1; i < posted.size(); ++i) EXPECT_FALSE(Shows(posted[i]->name));
  }
}

TEST_F(GoldTasksTest, WhatIsDueWhenTheDayEndsComesByMail) {
  constexpr int kDay = 86400;
  const GoldTaskRow& task = *Posted().front();
  Do(task, task.Cond.front().Count);
  client.host.time.SetWall(client.host.time.Wall() + kDay);
  Seconds(5);
  uiMgr().Show("MailView");
  Seconds(0.5);
  EXPECT_THAT(Texts(), Contains(HasSubstr("悬赏任务")));
}

}  // namespace
