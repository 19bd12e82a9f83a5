#include "feature/quest/taskMgr.h"

#include <set>

#include "core/text.h"
#include "feature/quest/npcTalk.h"
#include "record/item/bag.h"
#include "record/storyRow.h"
#include "sim/practiceFixture.h"
#include "world/object/clsSceneObj.h"

namespace {

using Mark = NpcQuestService::Mark;
using Panel = clsNpcTalkMgr::Panel;

class QuestTest : public PracticeTest {
 protected:
  static constexpr int kGrocer = 1016, kClerk = 1014;

  bool Becomes(int TaskId, int Status) {
    return Until([&] { return TaskMgr().CheckAllTaskStatus(TaskId, Status); }, 10);
  }
  static void SeeTheStory() {
    for (const StoryGroup& chapter : StoryGroup::kTable) {
      for (const auto& drama : chapter.Dramas) {
        for_caller().Send("s_finish_drama", {chapter.ChapterId, drama.Key()});
      }
    }
  }
  void TapThrough(const std::vector<std::string>& buttons) {
    for (const std::string& button : buttons) {
      ASSERT_TRUE(Until([&] { return Shows(button); })) << button;
      Tap(button);
      Seconds(0.4);
    }
  }
  // As the client reports it after a fight.
  void Win(int StageId) {
    for_caller().Send("s_start_chapterstage", {StageId, 0});
    ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && !loading().IsLoading(); }));
    for_caller().Send("s_finish_stage", {StageId, 10, 3});
    for_caller().Send("s_leave_chapterstage", {StageId, 0});
    ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  }
  // The next step of a quest, as its screens would ask for it.
  void Do(const clsTaskData& task) {
    const auto target = TaskMgr().GetCurCondInfo(task);
    if (task.Status == TASK_STATUS_ACC) return TaskMgr().AccTask(task.Id);
    if (task.Status == TASK_STATUS_SUB) return TaskMgr().SubTask(task.Id);
    if (target->Type == "对话") return TaskMgr().DialogFinish(task.Id, target->Id);
    if (target->Type == "通关") return Win(target->Id ? target->Id : 98);
    if (target->Type == "完成剧情") return SeeTheStory();
    ASSERT_EQ(target->Type, "角色改名");
    networkMgr().SendPto("s_change_role_name", {"c_change_role_name"}, {}, {"晨星"});
  }
};

TEST_F(QuestTest, ATapOnThePanelLeadsThroughTheFirstQuest) {
  LogIn("newcomer");
  ASSERT_TRUE(Becomes(10000, TASK_STATUS_ACC));
  EXPECT_EQ(TaskMgr().GetMark(kGrocer), Mark::Accept);
  TapThrough({"初来乍到", "继续", "继续", "接受任务"});
  ASSERT_TRUE(Becomes(10000, TASK_STATUS_HAS));
  EXPECT_EQ(TaskMgr().GetMark(kGrocer), Mark::None);
  EXPECT_EQ(TaskMgr().GetMark(kClerk), Mark::Talk);
  TapThrough({"与书记官交谈", "继续", "告辞"});
  ASSERT_TRUE(Becomes(10000, TASK_STATUS_SUB));
  const double money = UserMgr().GetHeroMoney();
  TapThrough({"点击领取奖励", "点击屏幕继续"});
  EXPECT_TRUE(TaskMgr().JudgeTaskStatus(10001, TASK_STATUS_ACC));
  EXPECT_TRUE(TaskMgr().IsDoneTask(10000));
  EXPECT_FALSE(TaskMgr().IsDoneTask(10001));
  EXPECT_EQ(UserMgr().GetHeroMoney(), money + 100);
}

TEST_F(QuestTest, ANewAccountCanDoTheWholeChain) {
  LogIn("newcomer");
  ASSERT_TRUE(Becomes(10000, TASK_STATUS_ACC));
  std::set<int> done;
  for (int step = 0; step < 100 && TaskMgr().GetMainTaskData(); ++step) {
    done.insert(TaskMgr().GetCurMainTaskId());
    Do(*TaskMgr().GetMainTaskData());
    Seconds(0.4);
  }
  EXPECT_EQ(done.size(), 16u);
  EXPECT_TRUE(TaskMgr().JudgeTaskStatus(10014, 0));
  EXPECT_TRUE(TaskMgr().IsDoneTask(10013));
  // By then there are loop quests, and somebody goes with the hero. The stages go on.
  EXPECT_FALSE(TaskMgr().GetTaskDataByType(TASK_TYPE_LOOP).empty());
  const clsUserData& hero = *UserMgr().Hero();
  ASSERT_TRUE(hero.FindMercenary(35011));
  EXPECT_EQ(hero.FindMercenary(35011)->GetMLevel(), hero.GetLevel());
  EXPECT_TRUE(Shows("去挑战新的关卡"));
}

TEST_F(QuestTest, TheGateOffersTheNextStageUnlessItIsTooHard) {
  LogIn("newcomer");
  const auto offers = [this](const char* goal) {
    uiMgr().ShowStageView();
    Seconds(0.5);
    const bool isOffered = Shows(goal);
    uiMgr().ReleaseStageView();
    return isOffered;
  };
  Win(98);
  EXPECT_TRUE(offers("夺回果园"));
  Win(99);
  Win(101);
  EXPECT_TRUE(offers("击败所有敌人"));  // that one again
}

TEST_F(QuestTest, TheRingTakesAFightGoldAndAnItem) {
  LogIn();
  ASSERT_TRUE(Becomes(40001, TASK_STATUS_ACC));
  for (int step = 0; step < 3; ++step) {
    Do(*TaskMgr().GetTaskDataByTaskId(40001));
    Seconds(0.4);
  }
  ASSERT_TRUE(Becomes(40002, TASK_STATUS_ACC));
  TapThrough({"点击屏幕继续", "点击接受任务"});
  const double money = UserMgr().GetHeroMoney();
  TapThrough({"上缴金币", "上交", "点击屏幕继续"});
  EXPECT_EQ(UserMgr().GetHeroMoney(), money - 500 + 100);
  const double items = bag().GetItemAmountByItemId(3001);
  TapThrough({"点击接受任务", "上交皮护腕", "上交"});
  EXPECT_TRUE(Becomes(40013, TASK_STATUS_ACC));
  EXPECT_EQ(bag().GetItemAmountByItemId(3001), items - 1);
}

TEST_F(QuestTest, TheLastStepOfARingPaysMore) {
  LogIn();
  const auto tell = [](int LoopTimes, int Status) {
    const Table quest{{"Id", 40001},
                      {"Type", +TASK_TYPE_LOOP},
                      {"Status", Status},
                      {"LoopTimes", LoopTimes},
                      {"Cond", Table()}};
    serverMessages().Handle("c_task_info_update", {1, quest});
  };
  for (const auto& [step, title] : {std::pair{9, "获得物品"}, {10, "任务环奖励"}}) {
    serverMessages().Handle("c_loop_task_info", {0, step - 1});
    tell(step, TASK_STATUS_SUB);
    tell(step, TASK_STATUS_END);
    Seconds(0.5);
    EXPECT_TRUE(Shows(title)) << step;
    Tap("点击屏幕继续");
    Seconds(0.5);
  }
}

TEST_F(QuestTest, TheDaysQuestsFillAChest) {
  LogIn();
  TapThrough({"日常"});
  for (int won = 0; won < 3; ++won) Win(98);
  ASSERT_TRUE(Becomes(30001, TASK_STATUS_SUB));
  TapThrough({"日常", "领取"});
  EXPECT_TRUE(Becomes(30001, TASK_STATUS_END));
  EXPECT_EQ(TaskMgr().GetCurLiveness(), 25);
  TapThrough({"点击屏幕继续", "可领取", "点击屏幕继续"});
  EXPECT_EQ(TaskMgr().GetLivenssGifts().at(1), +LivenessRow::kTaken);
}

TEST_F(QuestTest, ATappedNpcHasItsMenuAndATalkEndsWithTheDistance) {
  LogIn("newcomer");
  ASSERT_TRUE(Becomes(10000, TASK_STATUS_ACC));
  npcTalk().Talk2Npc(kGrocer, true);
  ASSERT_TRUE(Until([] { return NpcTalkMgr().GetPanel() == Panel::Talk; }));  // not its quest
  BoundHero()->SetPosition({2048, 0, 400});
  Seconds(1);
  EXPECT_EQ(NpcTalkMgr().GetPanel(), Panel::None);
  npcTalk().Talk2Npc(1010, true);
  TapThrough({"城外有什么？", "告辞"});
  EXPECT_EQ(NpcTalkMgr().GetPanel(), Panel::None);
}

TEST_F(QuestTest, AWayThroughAnotherSceneGoesOnInTheCity) {
  LogIn("newcomer");
  for_caller().Send("s_start_chapterstage", {100, 0});
  ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && !loading().IsLoading(); }));
  npcTalk().Talk2Npc(kClerk, false);
  for_caller().Send("s_leave_chapterstage", {100, 0});
  EXPECT_TRUE(Until([] { return NpcTalkMgr().GetPanel() == Panel::Menu; }));
}

// Each leads somewhere, or tells that it can't yet.
TEST_F(QuestTest, EveryConditionHasItsWay) {
  const std::vector<std::string> types{
      "通关",     "随机副本通关", "对话",     "佣兵升阶", "雕文激活", "佣兵洗练", "天赋加点",
      "技能升级", "武器升级",     "符文镶嵌", "完成剧情", "每日签到", "金币购买", "佣兵喂药",
      "体力领取", "赠送友情点",   "十连抽",   "赏金猎人", "体力购买", "消耗钻石", "商城购买",
      "商品购买", "金币上缴",     "装备上交", "NPC互动",  "场景互动", "角色改名", "竞技场",
      "师门采集", "公会捐献",     "公会BOSS"};
  std::string rows;
  for (std::size_t i = 0; i < types.size(); ++i) {
    rows += text::Format(
        "[%d] = { Name = \"%s\", TaskType = 3, AccNpc = 1014, Cond = { { Type = \"%s\", Id = 1014 "
        "} } },",
        {i + 1, types[i], types[i]});
  }
  Write("task_cfg", rows);
  LogIn();
  ASSERT_TRUE(Becomes(1, TASK_STATUS_HAS));
  for (std::size_t i = 0; i < types.size(); ++i) {
    SCOPED_TRACE(types[i]);
    BoundHero()->SetPosition({2048, 0, 1280});
    TaskMgr().TaskGuide(TaskMgr().GetTaskDataByTaskId(static_cast<int>(i) + 1));
    Seconds(0.2);
    uiMgr().CloseAllUi();
    NpcTalkMgr().DestroyNpcTalk();
    BoundHero()->CancelMoveTo();
  }
  EXPECT_THAT(log, Not(Contains(HasSubstr("已接任务处理"))));
}

TEST_F(QuestTest, AfterTheLastFinishedQuestNoneIsCurrent) {
  LogIn();
  TaskMgr().ClearData();
  serverMessages().Handle("c_task_info", {Table(), Table::List({10002, 10000, 10001, 40001})});
  EXPECT_TRUE(TaskMgr().JudgeTaskStatus(10002, 0));
  EXPECT_FALSE(TaskMgr().IsCurTask(10002));
  EXPECT_TRUE(TaskMgr().IsDoneTask(10001));
  EXPECT_FALSE(TaskMgr().IsDoneTask(10002));
}

// Behind an answer the client finds back by itself; without one it has to log in again.
TEST_F(QuestTest, ACutAtAnyAnswerLosesNoQuest) {
  constexpr std::pair<int, int> kAfter[] = {
      {10000, TASK_STATUS_HAS}, {10000, TASK_STATUS_SUB}, {10001, TASK_STATUS_ACC}};
  for (int cutAt = 0; cutAt < 3; ++cutAt) {
    for (const bool isHalf : {false, true}) {
      SCOPED_TRACE((isHalf ? "within " : "behind ") + std::to_string(cutAt));
      Player cut;
      const Client::Scope inner(cut.client);
      cut.SkipPrologue();
      cut.UseCable();
      cut.TapEnter("newcomer");
      cut.Seconds(4);
      for (int step = 0; step <= cutAt; ++step) {
        if (step == cutAt) {
          cut.faults.tamper = [isHalf](Name message, std::string& frame) {
            if (message != "c_task_info_update"_n) return false;
            if (isHalf) frame.resize(frame.size() / 2);
            return true;
          };
        }
        Do(*TaskMgr().GetMainTaskData());
        cut.Seconds(1);
      }
      cut.faults = {};
      if (isHalf) {
        cut.Tap("确定");
        cut.Frames();
        cut.TapEnter("newcomer");
      }
      cut.Seconds(4);
      const auto [id, status] = kAfter[cutAt];
      EXPECT_TRUE(TaskMgr().JudgeTaskStatus(id, status)) << TaskMgr().GetCurMainTaskStatus();
      EXPECT_EQ(TaskMgr().GetTaskDataByType(TASK_TYPE_MAIN).size(), 1u);
      EXPECT_THAT(cut.errors, IsEmpty());
    }
  }
}

}  // namespace
