#include "feature/quest/taskMgr.h"

#include <regex>
#include <set>

#include "base/timeMgr.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/stage/stageView.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/growth/companionRows.h"
#include "feature/guide/guideMgr.h"
#include "feature/item/itemFrames.h"
#include "feature/quest/npcTalk.h"
#include "feature/quest/taskViews.h"
#include "record/item/bag.h"
#include "record/storyRow.h"
#include "screen/view/views.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/quests.h"
#include "sim/practice/stageLines.h"
#include "sim/practice/stages.h"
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
  // As the client reports it after a fight. Those before it in its line have been won on the way.
  void Win(int StageId) {
    Account& me = *practiceServer().Find(UserMgr().HEROUID);
    for (const StageRow* row = StageRow::kTable.At(StageId).Before(); row; row = row->Before()) {
      if (BestOf(me, row->id) == 0) practiceServer().Raise(me, StageWon{*row, 3});
    }
    for_caller().Send("s_start_chapterstage", {StageId, 0});
    ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && !loading().IsLoading(); }));
    for_caller().Send("s_finish_stage", {StageId, 10, 3});
    for_caller().Send("s_leave_chapterstage", {StageId, 0});
    ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  }
  static void RaiseTheCaptain() {
    constexpr int kCaptain = 35010;
    for (const int piece : {3001, 3002, 3003, 40011}) {
      for_caller().Send("s_mercenary_wield_equip", {kCaptain, piece});
    }
    for_caller().Send("s_mercenary_ranklv_up", {kCaptain});
  }
  // A stage of the way to play that a quest asks for.
  static int AnyOf(const clsTaskMgr::Target& target) {
    if (target.Id) return target.Id;
    for (const StageRow& row : StageRow::kTable) {
      if (row.type == target.StageType) return row.id;
    }
    return 0;
  }
  // The next step of a quest, as its screens would ask for it.
  void Do(const clsTaskData& task) {
    const auto target = TaskMgr().GetCurCondInfo(task);
    if (task.Status == TASK_STATUS_ACC) return TaskMgr().AccTask(task.Id);
    if (task.Status == TASK_STATUS_SUB) return TaskMgr().SubTask(task.Id);
    if (target->Type == "对话") return TaskMgr().DialogFinish(task.Id, target->Id);
    if (target->Type == "通关" && target->StageType <= STAGE_NORMAL_TYPE) {
      return Win(target->Id ? target->Id : 98);
    }
    if (target->Type == "完成剧情") return SeeTheStory();
    if (target->Type == "佣兵升阶") return RaiseTheCaptain();
    if (target->Type == "技能升级") {
      return for_caller().Send("s_mercenary_skill_upgrade", {35010, 1001});
    }
    if (target->Type == "角色改名") {
      return networkMgr().SendPto("s_change_role_name", {"c_change_role_name"}, {}, {"晨星"});
    }
    CountForQuests(*practiceServer().Find(UserMgr().HEROUID), target->Type, AnyOf(*target),
                   target->Count);
  }
};

TEST_F(QuestTest, ATapOnThePanelLeadsThroughTheFirstQuest) {
  LogIn("newcomer");
  ASSERT_TRUE(Becomes(10000, TASK_STATUS_ACC));
  EXPECT_EQ(TaskMgr().GetMark(kGrocer), Mark::Accept);
  TapThrough({"初来乍到", "继续", "接受任务", "告辞"});
  ASSERT_TRUE(Becomes(10000, TASK_STATUS_HAS));
  EXPECT_EQ(TaskMgr().GetMark(kGrocer), Mark::None);
  EXPECT_EQ(TaskMgr().GetMark(kClerk), Mark::Talk);
  TapThrough({"与书记官交谈", "继续"});
  Tap("近来夜里不太平，晨星镇正缺能打的人手。");  // as the button below does
  ASSERT_TRUE(Becomes(10000, TASK_STATUS_SUB));
  const double money = UserMgr().GetHeroMoney();
  Seconds(0.5);  // in which a lesson could begin
  TapThrough({"点击领取奖励", "点击屏幕继续"});
  EXPECT_TRUE(TaskMgr().JudgeTaskStatus(10001, TASK_STATUS_ACC));
  EXPECT_TRUE(TaskMgr().IsDoneTask(10000));
  EXPECT_FALSE(TaskMgr().IsDoneTask(10001));
  EXPECT_EQ(UserMgr().GetHeroMoney(), money + 100);
}

TEST_F(QuestTest, ATapOnAMarkLeadsToItsQuest) {
  LogIn("newcomer");
  ASSERT_TRUE(Becomes(10000, TASK_STATUS_ACC));
  Seconds(1);
  const clsTitleNpcComp* plate = nullptr;
  Cur3DScene()->GetFighterMap().Walk([&](clsBaseSceneObj& entry) {
    if (entry.GetByName("Id") == kGrocer) plate = AsSceneObj(&entry)->GetCompObj<clsTitleNpcComp>();
  });
  ASSERT_TRUE(plate);
  Tap(plate->GetStatusPanel()->ConvertToWorldSpace(0, 0));
  EXPECT_TRUE(Until([] { return NpcTalkMgr().GetPanel() == Panel::Dialog; }));
}

TEST_F(QuestTest, AMonthCardPaysWhereItsBadgeCalls) {
  constexpr int kDaily = 60;
  LogIn();
  const Table card{{"Id", 1}, {"BuyTime", TimeMgr().GetTime()}, {"Times", 1}};
  serverMessages().Handle("c_month_card_info", {Table::List({card})});
  Seconds(2);
  EXPECT_EQ(RedDotMgr().ResultOf(kDaily), 1);
  TapThrough({"日常"});
  EXPECT_TRUE(Shows("月卡"));
  serverMessages().Handle("c_month_card_get_reward", {1});
  Seconds(0.5);
  EXPECT_FALSE(Shows("月卡"));
  ReleaseTaskView();
  Seconds(2);
  EXPECT_EQ(RedDotMgr().ResultOf(kDaily), 0);
}

TEST_F(QuestTest, ADaysWorkPaysByLevelAsTheListSays) {
  constexpr int kDaily = 30001, kStage = 98;
  LogIn("level50");
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  practiceServer().Raise(me, StageSwept{StageRow::kTable.At(kStage), 3});
  ASSERT_TRUE(Becomes(kDaily, TASK_STATUS_SUB));
  ShowTaskView();
  Seconds(0.5);
  EXPECT_TRUE(Shows("1250"));
  for_caller().Send("s_wizcmd", {"$level 52"});
  Seconds(0.5);
  EXPECT_TRUE(Shows("1300"));  // also while it is open
  ReleaseTaskView();
  const double money = UserMgr().GetHeroMoney();
  TaskMgr().SubTask(kDaily);
  Seconds(1);
  EXPECT_EQ(UserMgr().GetHeroMoney(), money + 1300);
  Tap("战队升级");
  Seconds(1);
  EXPECT_TRUE(Shows("1300"));  // what he has won
}

TEST_F(QuestTest, ANewAccountCanDoTheWholeChain) {
  LogIn("newcomer");
  ASSERT_TRUE(Becomes(10000, TASK_STATUS_ACC));
  std::set<int> all, done;
  int last = 0;
  for (const QuestRow& row : QuestRow::kTable) {
    if (row.TaskType != TASK_TYPE_MAIN) continue;
    all.insert(row.id);
    if (!row.Next) last = row.id;
  }
  for (int step = 0; step < 400 && !TaskMgr().JudgeTaskStatus(last, 0); ++step) {
    if (!TaskMgr().GetMainTaskData()) {  // the next one asks for a higher level
      const int level = static_cast<int>(UserMgr().Hero()->GetLevel());
      for_caller().Send("s_wizcmd", {"$level " + std::to_string(level + 1)});
      Seconds(0.4);
      continue;
    }
    const clsTaskData& task = *TaskMgr().GetMainTaskData();
    done.insert(task.Id);
    if (task.Status == TASK_STATUS_SUB && task.Cfg->SubNpc) {
      EXPECT_EQ(TaskMgr().GetMark(task.Cfg->SubNpc.Int()), Mark::Submit);
    }
    Do(task);
    Seconds(0.4);
  }
  EXPECT_EQ(done, all);
  EXPECT_TRUE(TaskMgr().JudgeTaskStatus(last, 0));
  EXPECT_TRUE(TaskMgr().IsDoneTask(10013));
  // By then there are loop quests, and a friend goes with the hero. The stages go on.
  EXPECT_FALSE(TaskMgr().GetTaskDataByType(TASK_TYPE_LOOP).empty());
  const clsUserData& hero = *UserMgr().Hero();
  ASSERT_TRUE(hero.FindMercenary(35011));
  EXPECT_EQ(hero.FindMercenary(35011)->GetFightPos(), 2);
  EXPECT_GT(hero.FindMercenary(35011)->GetMLevel(), 3);
  EXPECT_TRUE(Shows("继续挑战关卡"));
  ShowStageView();
  Seconds(0.5);
  EXPECT_TRUE(Shows("选择关卡"));
}

// By the quest there, and back for a stage that only the first city offers.
TEST_F(QuestTest, AWayThroughAnotherCityIsWalkedToItsEnd) {
  const auto isIn = [this](int city) {
    return Until([=] { return Cur3DScene() && Cur3DScene()->GetId() == city; }) &&
           Until([] { return !loading().IsLoading(); });
  };
  std::string roles = *client.host.files.Read("script/setting/shared/roles.cfg");
  Write("shared/roles", roles.replace(roles.find("10014"), 5, "11007"));
  LogIn();
  ASSERT_TRUE(Becomes(11007, TASK_STATUS_ACC));
  TaskMgr().AccTask(11007);
  ASSERT_TRUE(Becomes(11007, TASK_STATUS_HAS));
  TaskMgr().TaskGuide();
  EXPECT_TRUE(Shows("关城守将在烽关"));
  TapThrough({"前 往"});
  ASSERT_TRUE(isIn(10002));
  TapThrough({"继续", "告辞"});
  EXPECT_TRUE(Becomes(11007, TASK_STATUS_SUB));
  Win(10201);  // of the first land
  ShowStageView();
  Seconds(0.5);
  Tap("去晨星镇");
  Seconds(0.5);
  EXPECT_TRUE(Shows("在晨星镇"));

  uiMgr().Show("MercenarynewView"_n);
  ShowStage(109);
  EXPECT_TRUE(Shows("单人擂台在晨星镇"));
  EXPECT_FALSE(uiMgr().GetCurUi()) << "the window covers it";
  TapThrough({"前 往"});
  ASSERT_TRUE(isIn(10001));
  EXPECT_TRUE(Until([this] { return Shows("击败擂主"); }));
}

TEST_F(QuestTest, ARuinIsShownToWhoHasToWinIt) {
  constexpr int kLastOfItsRuins = 10042;
  LogIn("level30");
  ASSERT_TRUE(Becomes(kLastOfItsRuins, TASK_STATUS_ACC));
  TaskMgr().AccTask(kLastOfItsRuins);
  ASSERT_TRUE(Becomes(kLastOfItsRuins, TASK_STATUS_HAS));
  EXPECT_TRUE(Until([this] { return Shows("通关或扫荡遗迹3-5"); }));
  TaskMgr().TaskGuide();
  EXPECT_TRUE(Until([this] { return Shows("击败遗迹的守卫者"); }));
}

TEST_F(QuestTest, AWinInTheArenaIsToBeHadInItsWindowAndThePracticeDuelAtTheGate) {
  Write("task_cfg",
        "make duel(id) = { Name = \"\", TaskType = 3, Cond = { { Type = \"通关\", Id = id, "
        "StageType = 10 } } }\n[1] = duel(nil), [2] = duel(109)");
  LogIn();
  for (const auto& [id, view] : {std::pair{1, "AthleticsView"_n}, {2, "StageView"_n}}) {
    ASSERT_TRUE(Becomes(id, TASK_STATUS_HAS));
    TaskMgr().TaskGuide(TaskMgr().GetTaskDataByTaskId(id));
    EXPECT_TRUE(Until([&] { return uiMgr().IsUiShow(view); })) << id;
    uiMgr().CloseAllUi();
  }
}

TEST_F(QuestTest, SweepingIsToldOnlyWhereTheWindowCan) {
  const std::pair<int, std::string> goals[] = {{150102, "通关或扫荡精英关卡"},
                                               {50001, "通关或扫荡符文圣地"},
                                               {90102, "通关致命领地"},
                                               {109, "在竞技场获胜"}};
  std::string rows;
  for (const auto& [stage, goal] : goals) {
    rows += text::Format(
        "[%d] = { Name = \"\", TaskType = 3, Cond = { { Type = \"通关\", StageType = %d } } },",
        {stage, +StageRow::kTable.At(stage).type});
  }
  Write("task_cfg", rows);
  LogIn("level30");  // who has won them all
  for (const auto& [stage, goal] : goals) {
    ASSERT_TRUE(Becomes(stage, TASK_STATUS_HAS));
    EXPECT_EQ(GoalOf(*TaskMgr().GetTaskDataByTaskId(stage)), goal);
  }
}

TEST_F(QuestTest, AChapterCountsThatHasBeenSeenBefore) {
  LogIn();
  SeeTheStory();
  ASSERT_TRUE(Becomes(10014, TASK_STATUS_ACC));
  TaskMgr().AccTask(10014);
  EXPECT_TRUE(Becomes(10014, TASK_STATUS_SUB));
}

// A rune is in its place already, and all companions are at the top of skills, talents and ranks.
TEST_F(QuestTest, WhatCanBeDoneNoMoreCounts) {
  const char* const conditions[] = {"符文镶嵌", "技能升级", "佣兵升阶",
                                    "雕文激活", "天赋加点", "武器升级"};
  const int toDo = std::size(conditions);  // the last one still is
  std::string rows;
  for (int id = 1; id <= toDo; ++id) {
    rows += text::Format(
        "[%d] = { Name = \"\", TaskType = 1, Pre = %s, Next = %s, Cond = { { Type = \"%s\", "
        "Count = %d } } },",
        {id, id == 1 ? "nil" : std::to_string(id - 1), id == toDo ? "nil" : std::to_string(id + 1),
         conditions[id - 1], id == 1 ? 1 : 2});
  }
  const int daily = toDo + 1;
  rows += text::Format("[%d] = { Name = \"\", TaskType = 3, Cond = { { Type = \"佣兵升阶\" } } }",
                       {daily});
  Write("task_cfg", rows);
  LogIn("level70");
  EXPECT_TRUE(Becomes(daily, TASK_STATUS_SUB));
  for (int id = 1; id <= toDo; ++id) {
    SCOPED_TRACE(conditions[id - 1]);
    ASSERT_TRUE(Becomes(id, TASK_STATUS_ACC));
    TaskMgr().AccTask(id);
    ASSERT_TRUE(Becomes(id, id == toDo ? TASK_STATUS_HAS : TASK_STATUS_SUB));
    TaskMgr().SubTask(id);
  }
}

TEST_F(QuestTest, TheLastStepToTheTopCountsForAllThatAreAsked) {
  Write("task_cfg",
        "[1] = { Name = \"\", TaskType = 1, Cond = { { Type = \"佣兵升阶\", Count = 2 } } }");
  LogIn("level70");
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  const Value companion = CompanionOf(me, me.role["UseMid"_n]);
  const double top = companion["RankLv"_n].Number();
  SetOf(me, companion, "RankLv"_n, top - 1);
  ASSERT_TRUE(Becomes(1, TASK_STATUS_ACC));
  TaskMgr().AccTask(1);
  ASSERT_TRUE(Becomes(1, TASK_STATUS_HAS));
  SetOf(me, companion, "RankLv"_n, top);
  CountForQuests(me, "佣兵升阶"_deed);
  EXPECT_TRUE(Becomes(1, TASK_STATUS_SUB));
}

// Whoever has used its tries would wait for the next day.
TEST_F(QuestTest, ATrialCountsThatWasWonEarlierOnTheDay) {
  constexpr int kQuest = 1, kTrial = 40101;
  Write("task_cfg",
        "[1] = { Name = \"\", TaskType = 1, Cond = { { Type = \"通关\", StageType = 4 } } }");
  LogIn("newcomer");
  TakeTries(*practiceServer().Find(UserMgr().HEROUID), StageRow::kTable.At(kTrial), 1);
  ASSERT_TRUE(Becomes(kQuest, TASK_STATUS_ACC));
  TaskMgr().AccTask(kQuest);
  EXPECT_TRUE(Becomes(kQuest, TASK_STATUS_SUB));
}

TEST_F(QuestTest, WhileTheChainWaitsForALevelThePanelLeadsToWhatCanBeSwept) {
  constexpr int kFirst = 98;
  Write("task_cfg",
        "[1] = { Name = \"\", TaskType = 1, Next = 2, Cond = { { Type = \"通关\", Id = 98 } } },\n"
        "[2] = { Name = \"\", TaskType = 1, Pre = 1, MinLV = 50, "
        "Cond = { { Type = \"通关\", Id = 99 } } }");
  LogIn("newcomer");
  ASSERT_TRUE(Becomes(1, TASK_STATUS_ACC));
  TaskMgr().AccTask(1);
  Win(kFirst);
  uiMgr().CloseAllUi();
  TaskMgr().SubTask(1);
  TapThrough({"50级后继续，去扫荡关卡吧"});
  EXPECT_TRUE(Until([&] { return uiMgr().IsUiShow("StageView") && Shows("扫荡"); }));
}

TEST_F(QuestTest, AFriendWhoHasJoinedBeforeBringsFragments) {
  constexpr int kFriend = 35011, kJoinsAfter = 10003;
  LogIn("newcomer");
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  for (const bool hasJoined : {false, true}) {
    practiceServer().Raise(me, QuestDone{kJoinsAfter});
    Seconds(0.5);
    EXPECT_TRUE(UserMgr().Hero()->FindMercenary(kFriend));
    EXPECT_EQ(bag().GetItemAmountByItemId(FragmentOf(kFriend)) > 0, hasJoined);
  }
}

TEST_F(QuestTest, ANewLastQuestReachesThoseWhoHavePlayed) {
  std::string table = *client.host.files.Read("script/setting/task_cfg.cfg");
  const std::regex last(R"(\[(\d+)\] = (onward\(.*), nil\))");
  ASSERT_TRUE(std::regex_search(table, last));
  Write("task_cfg",
        std::regex_replace(table, last,
                           "[10999] = main(\"new\", $1, nil, 1, 1) + from(CLERK) + win(98),\n"
                           "[$1] = $2, 10999)"));
  LogIn("guest");
  ASSERT_TRUE(Becomes(10014, TASK_STATUS_ACC));
  EXPECT_TRUE(TaskMgr().IsDoneTask(10013));
  EXPECT_FALSE(TaskMgr().IsDoneTask(10999));
}

TEST_F(QuestTest, TheGateOffersTheNextStageUnlessItIsTooHard) {
  LogIn("newcomer");
  const auto offers = [this](const char* goal) {
    ShowStageView();
    Seconds(0.5);
    const bool isOffered = Shows(goal);
    ReleaseStageView();
    return isOffered;
  };
  EXPECT_TRUE(offers("可能获得  皮护腕  训练笔记  体力药水  强化石"));
  Win(98);
  EXPECT_TRUE(offers("夺回果园"));
  Win(99);
  Win(101);
  Win(103);
  EXPECT_TRUE(offers("穿过峡谷，击败唤魔祭司"));  // that one again
  ShowStageView({150101});
  Seconds(0.5);
  EXPECT_TRUE(Shows("5级开放精英关卡"));
  EXPECT_TRUE(Shows("启明星核1型  攻击卷轴等"));
}

TEST_F(QuestTest, OnlyTheFirstWinOfAStageLeadsOnToTheNext) {
  LogIn("newcomer");
  for (const char* const goal : {"夺回果园", "赶走闯进校场的斥候"}) {
    for_caller().Send("s_start_chapterstage", {98, 0});
    ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && !loading().IsLoading(); }));
    for_caller().Send("s_finish_stage", {98, 10, 3});
    Seconds(1);
    stage::Leave(stage::LeaveFrom::Failure);
    ASSERT_TRUE(Until([] { return uiMgr().IsUiShow("StageView"); }));
    EXPECT_TRUE(Shows(goal));
    uiMgr().CloseAllUi();
  }
}

TEST_F(QuestTest, TheRingTakesAFightGoldAndAnItem) {
  LogIn();
  ASSERT_TRUE(Becomes(40001, TASK_STATUS_ACC));
  EXPECT_TRUE(Shows("拉练宝箱 ×1"));  // at its end
  for (int step = 0; step < 3; ++step) {
    Do(*TaskMgr().GetTaskDataByTaskId(40001));
    Seconds(0.4);
  }
  ASSERT_TRUE(Becomes(40002, TASK_STATUS_ACC));
  TapThrough({"点击屏幕继续", "点击接受任务"});
  const double money = UserMgr().GetHeroMoney();
  Account& account = *practiceServer().Find(UserMgr().HEROUID);
  account.Set("Money", 499);
  int refusals = 0;  // a second one would end the wait of the next request
  UserMgr().AddEvent("QuestTest", {"FeedBackMessage"}, [&](const Raised&) { ++refusals; });
  for_caller().Send("s_task_submit", {40002});
  Seconds(0.5);
  UserMgr().RemoveEvent("QuestTest");
  EXPECT_EQ(refusals, 1);
  TapThrough({"上缴金币"});
  EXPECT_FALSE(Shows("上交"));
  EXPECT_TRUE(Shows("/500"));  // and where there is more
  itemFrames().ClearData();
  account.Set("Money", money);
  Seconds(0.5);
  TapThrough({"上缴金币", "上交", "点击屏幕继续"});
  EXPECT_EQ(UserMgr().GetHeroMoney(), money - 500 + 100);
  const double items = bag().GetItemAmountByItemId(3001);
  TapThrough({"点击接受任务", "上交皮护腕", "上交"});
  EXPECT_TRUE(Becomes(40013, TASK_STATUS_ACC));
  EXPECT_EQ(bag().GetItemAmountByItemId(3001), items - 1);
  TapThrough({"点击屏幕继续", "日常", "接受"});  // it is one of the day's quests
  EXPECT_TRUE(Becomes(40013, TASK_STATUS_HAS));
  EXPECT_TRUE(Shows("第4环 向守卫致敬"));

  constexpr int kGuard = 1010;
  for_caller().Send("s_task_sync_info", {40013, "NPC互动", Table::List({kGuard})});
  ASSERT_TRUE(Becomes(40013, TASK_STATUS_SUB));
  clsSceneObj& guard = *GetNpcById(kGuard);
  EXPECT_EQ(guard.GetEntity()->GetClip(), "npc_show01"_n);
  const Vec3 &his = guard.GetPosition(), &here = BoundHero()->GetPosition();
  EXPECT_LT(math::RelativeAngle(his, guard.GetRotationY(), here), 1);
}

TEST_F(QuestTest, TheLastStepOfARingBringsABoxToOpen) {
  LogIn();
  for_caller().Send("s_wizcmd", {"$item 45023,1"});
  const auto tell = [](int LoopTimes, int Status) {
    const Table quest{{"Id", 40001},
                      {"Type", +TASK_TYPE_LOOP},
                      {"Status", Status},
                      {"LoopTimes", LoopTimes},
                      {"Cond", Table()}};
    serverMessages().Handle("c_task_info_update", {1, quest});
  };
  for (const auto& [step, title] : {std::pair{9, "获得物品"}, {10, "拉 练 宝 箱"}}) {
    serverMessages().Handle("c_loop_task_info", {0, step - 1});
    tell(step, TASK_STATUS_SUB);
    AddRewardPopup({{1001, 5}});  // of something else
    TapThrough({"获得物品"});
    tell(step, TASK_STATUS_END);
    AddRewardPopup({{1001, 5}});  // waits its turn
    Seconds(0.5);
    EXPECT_TRUE(Shows(title)) << step;
    EXPECT_EQ(Shows("获得物品"), step == 9);
    step == 9 ? TapThrough({"获得物品", "获得物品"}) : TapThrough({"打开"});
  }
}

TEST_F(QuestTest, ANewLevelBringsItsQuestOfTheDayAtOnce) {
  constexpr int kElite = 30006;
  LogIn("newcomer");
  EXPECT_FALSE(TaskMgr().GetTaskDataByTaskId(kElite));
  for_caller().Send("s_wizcmd", {"$level 5"});
  Seconds(0.5);
  EXPECT_TRUE(TaskMgr().GetTaskDataByTaskId(kElite));
}

TEST_F(QuestTest, TheDaysQuestsFillAChest) {
  LogIn();
  TapThrough({"日常"});
  const auto badges = [] {
    return uiMgr().GetUiViewObj("quest/trace")->Comp("DailyBtn").ChildNodes().size();
  };
  const std::size_t before = badges();
  for (int won = 0; won < 3; ++won) Win(98);
  ASSERT_TRUE(Becomes(30001, TASK_STATUS_SUB));
  EXPECT_TRUE(Until([&] { return badges() == before + 1; }));
  const auto comesFirst = [this] {
    const Lines texts = Texts();
    return std::ranges::find(texts, "每日历练") < std::ranges::find(texts, "看望药师");
  };
  EXPECT_TRUE(comesFirst());
  TapThrough({"领取"});  // in the window, which has stayed open
  EXPECT_TRUE(Becomes(30001, TASK_STATUS_END));
  EXPECT_FALSE(comesFirst());
  EXPECT_TRUE(Shows("已完成"));
  EXPECT_TRUE(Shows("25/100　本周 25"));
  TapThrough({"点击屏幕继续", "可领取", "点击屏幕继续"});
  Seconds(1);
  EXPECT_EQ(badges(), before);
  EXPECT_EQ(TaskMgr().GetLivenssGifts().at(1), +LivenessRow::kTaken);

  client.host.time.SetWall(host().time.Wall() + 86'400);
  Seconds(1);
  EXPECT_TRUE(Shows("0/3"));  // the window is still open
  EXPECT_EQ(TaskMgr().GetLivenssGifts().at(1), +LivenessRow::kClosed);
  client.host.time.SetWall(host().time.Wall() - 86'400);  // where it was right
  Seconds(1);
  EXPECT_TRUE(Shows("已完成"));
  EXPECT_EQ(TaskMgr().GetLivenssGifts().at(1), +LivenessRow::kTaken);
}

TEST_F(QuestTest, EachDayHasQuestsOfItsOwnThatItsPlayerCanDo) {
  LogIn("level50");
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  std::set<int> seen;
  const auto finish = [&](int id) {
    const auto target = *TaskMgr().GetCurCondInfo(*TaskMgr().GetTaskDataByTaskId(id));
    if (target.Type == "每日签到") {
      for_caller().Send("s_sign");
    } else if (target.Type == "随机副本通关") {  // that stage and no other
      EXPECT_GT(BestOf(me, target.Id), 0);
      CountForQuests(me, "通关", target.Id + 1);
      EXPECT_FALSE(Becomes(id, TASK_STATUS_SUB));
      CountForQuests(me, "通关", target.Id);
    } else {
      CountForQuests(me, target.Type, target.Id, target.Count);
    }
    EXPECT_TRUE(Becomes(id, TASK_STATUS_SUB)) << target.Type;
  };
  for (int day = 0; day < QuestRow::kTurns; ++day) {
    std::vector<int> today;
    for (const auto& [id, task] : TaskMgr().GetTaskDataByType(TASK_TYPE_DAILY)) {
      if (!task.Cfg->Turn) continue;
      today.push_back(id);
      EXPECT_TRUE(seen.insert(id).second) << id;
    }
    EXPECT_EQ(today.size(), 2) << day;
    for (const int id : today) finish(id);
    TaskMgr().SubTask(today.front());
    EXPECT_TRUE(Becomes(today.front(), TASK_STATUS_END));
    const int week = PracticeServer::ThisWeek(), points = TaskMgr().GetWeekLiveness();
    client.host.time.SetWall(host().time.Wall() + 86'400);
    Seconds(2);
    EXPECT_EQ(RedDotMgr().ResultOf(60), 0) << "what was ready has come by mail";
    EXPECT_EQ(TaskMgr().GetWeekLiveness(), PracticeServer::ThisWeek() == week ? points + 25 : 0);
  }
}

// Whatever the device's own clock says.
TEST_F(QuestTest, AMealIsServedAtItsHourOfTheServer) {
  LogIn();
  const double now = TimeMgr().GetTime();
  const int hour = host().time.Local(static_cast<std::int64_t>(now)).tm_hour;
  ShowTaskView();
  for (const auto& [at, isServed] : {std::pair{10, false}, {12, true}, {15, false}}) {
    TimeMgr().UpdateTimeData("System", 0, now + (at - hour) * 3600);
    Seconds(2);
    EXPECT_EQ(std::ranges::count(Texts(), "领取"), isServed) << at;
    EXPECT_EQ(RedDotMgr().ResultOf(60), isServed) << at;
  }
}

TEST_F(QuestTest, ATappedNpcHasItsMenuAndATalkEndsWithTheDistance) {
  LogIn("newcomer");
  ASSERT_TRUE(Becomes(10000, TASK_STATUS_ACC));
  npcTalk().Talk2Npc(kGrocer, true);
  ASSERT_TRUE(Until([] { return uiMgr().IsUiShow("MallView"); }));  // not its quest
  ReleaseMallView();
  npcTalk().Talk2Npc(1012, true);
  ASSERT_TRUE(Until([] { return NpcTalkMgr().GetPanel() == Panel::Talk; }));
  BoundHero()->SetPosition({2048, 0, 400});
  Seconds(1);
  EXPECT_EQ(NpcTalkMgr().GetPanel(), Panel::None);
  npcTalk().Talk2Npc(1010, true);
  TapThrough({"城外有什么？", "告辞"});
  EXPECT_EQ(NpcTalkMgr().GetPanel(), Panel::None);
}

TEST_F(QuestTest, WhoIsSpokenToOnTheWayStopsTheWalk) {
  LogIn("newcomer");
  npcTalk().Talk2Npc(kClerk, false);
  Seconds(0.5);
  ASSERT_TRUE(BoundHero()->IsWalking());
  BoundHero()->SetPosition(GetNpcById(1012)->GetPosition() + Vec3{150, 0, 0});
  npcTalk().Talk2Npc(1012, true);
  EXPECT_FALSE(BoundHero()->IsWalking());
  EXPECT_EQ(NpcTalkMgr().GetPanel(), Panel::Talk);
}

TEST_F(QuestTest, AWayThroughAnotherSceneGoesOnInTheCity) {
  LogIn("newcomer");
  for_caller().Send("s_start_chapterstage", {100, 0});
  ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && !loading().IsLoading(); }));
  npcTalk().Talk2Npc(kClerk, false);
  for_caller().Send("s_leave_chapterstage", {100, 0});
  EXPECT_TRUE(Until([] { return NpcTalkMgr().GetPanel() == Panel::Menu; }));
}

TEST_F(QuestTest, AQuestForARankLeadsToWhoIsOldEnoughForOne) {
  constexpr int kCaptain = 35010, kFriend = 35001, kQuest = 1;
  Write("task_cfg", "[1] = { Name = \"\", TaskType = 3, Cond = { { Type = \"佣兵升阶\" } } }");
  LogIn("newcomer");
  for_caller().Send("s_wizcmd", {"$item 10101,1"});
  ASSERT_TRUE(Until([] { return bool{UserMgr().Hero()->FindMercenary(kFriend)}; }));
  ASSERT_TRUE(Becomes(kQuest, TASK_STATUS_HAS));
  UserMgr().Hero()->FindMercenary(kFriend)->SetFight(1);
  UserMgr().Hero()->FindMercenary(kCaptain)->SetRankLv(1);
  TapThrough({"知道了"});  // it tells who has joined
  TaskMgr().TaskGuide(TaskMgr().GetTaskDataByTaskId(kQuest));
  Seconds(0.5);
  EXPECT_TRUE(Shows("0阶"));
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

TEST_F(QuestTest, TheRingsStageWaitsForTheMainQuestUntilItCanBeSwept) {
  LogIn();
  const Table progress{{"Type", "通关"}, {"Id", 101}, {"CompCount", 0}};
  const Table quest{{"Id", 40001},
                    {"Type", +TASK_TYPE_LOOP},
                    {"Status", +TASK_STATUS_HAS},
                    {"Cond", Table::List({progress})}};
  serverMessages().Handle("c_task_info_update", {1, quest});
  StageRecords().stages[101].Score = 2;
  TaskMgr().TaskGuide(TaskMgr().GetTaskDataByTaskId(40001));
  EXPECT_TRUE(Until([] { return NpcTalkMgr().GetPanel() == Panel::Dialog; }));
  NpcTalkMgr().DestroyNpcTalk();
  StageRecords().stages[101].Score = 3;
  TaskMgr().TaskGuide(TaskMgr().GetTaskDataByTaskId(40001));
  EXPECT_TRUE(Until([] { return uiMgr().IsUiShow("StageView"); }));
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

// What the client knows of its quests, the day's chests and the tutorial.
Lines KnownQuests() {
  Lines known;
  for (const int type : {TASK_TYPE_MAIN, TASK_TYPE_LOOP, TASK_TYPE_DAILY}) {
    for (const auto& [id, task] : TaskMgr().GetTaskDataByType(type)) {
      known.push_back(
          Line("quest", {id, task.Status, task.LoopTimes, task.Cond.front().CompCount}));
    }
  }
  known.push_back(Line("main", {TaskMgr().GetCurMainTaskId(), TaskMgr().GetCurMainTaskStatus()}));
  known.push_back(Line("liveness", {TaskMgr().GetCurLiveness(), TaskMgr().GetWeekLiveness()}));
  for (const auto& [id, status] : TaskMgr().GetLivenssGifts()) {
    known.push_back(Line("chest", {id, status}));
  }
  for (const auto& [id, count] : dynamic_cast<const clsGuideMgr&>(guide()).GetDoneIds()) {
    known.push_back(Line("guide", {id, count}));
  }
  return known;
}

// The server has acted, whatever its client has heard of it.
TEST(QuestLinkTest, ACutAtAnyRequestLosesAndDoublesNothing) {
  constexpr int kClerk = 1014, kHerbs = 2076;
  const struct {
    Name request;
    std::vector<Value> fields;
    Name answer;
  } steps[] = {
      {"s_task_get_tasklist_bytype", {+TASK_TYPE_DAILY}, "c_task_info"},
      {"s_task_accept", {10000}, "c_task_info_update"},
      {"s_task_chat", {10000, kClerk}, "c_task_info_update"},
      {"s_task_submit", {10000}, "c_task_info_update"},
      {"s_wizcmd", {"$level 5"}, "c_loop_task_info"},  // which opens the ring
      {"s_task_accept", {40000}, "c_task_info_update"},
      {"s_task_submit", {40000}, "c_loop_task_info"},
      {"s_task_collect", {30011, kHerbs}, "c_task_info_update"},
      {"s_task_sync_info", {30012, "NPC互动", Table::List({kClerk})}, "c_task_sync_info"},
      {"s_task_submit", {30012}, "c_task_info_update"},
      {"s_liveness_getliveness", {}, "c_liveness_returnliveness"},
      {"s_liveness_give", {1}, "c_liveness_update"},
      {"s_guide_finish", {Table::List({1}), Table::List({1000})}, "c_guide_finish"},
  };
  class Newcomer : public Player {
   public:
    Newcomer() {
      std::string quests = *client.host.files.Read("script/setting/task_cfg.cfg");
      Write("task_cfg", quests.insert(quests.find("[40001]"), R"(
        [40000] = loop("捐资") + { Cond = { { Type = "金币上缴", Count = 1 } } },
        [30011] = daily("采集") + { Cond = { { Type = "师门采集", Id = HERBS, Count = 3 } } },
        [30012] = daily("问候") + gesture(CLERK, 3),
)"));
      SkipPrologue();
      UseCable();
      TapEnter("newcomer");
      Seconds(4);
    }
    const Client::Scope scope{client};
  };

  const auto ask = [&](std::size_t step) {
    const auto& [request, fields, answer] = steps[step];
    networkMgr().SendPto(request, {answer}, {}, fields);
  };

  std::vector<Lines> known;  // after each, when nothing goes wrong
  {
    Newcomer good;
    for (std::size_t step = 0; step < std::size(steps); ++step) {
      ask(step);
      good.Seconds(1);
      known.push_back(KnownQuests());
    }
  }
  // All but the question for the liveness change something.
  EXPECT_EQ(std::set(known.begin(), known.end()).size(), known.size() - 1);
  for (std::size_t cutAt = 0; cutAt < std::size(steps); ++cutAt) {
    for (const bool isHalf : {false, true}) {
      SCOPED_TRACE((isHalf ? "within " : "behind ") + steps[cutAt].request.Str());
      Newcomer cut;
      for (std::size_t step = 0; step < cutAt; ++step) {
        ask(step);
        cut.Seconds(0.3);
      }
      cut.CutAt(steps[cutAt].answer, isHalf, [&] { ask(cutAt); });
      EXPECT_EQ(KnownQuests(), known[cutAt]);
      EXPECT_THAT(cut.errors, IsEmpty());
    }
  }
}

}  // namespace
