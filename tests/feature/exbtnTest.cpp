#include "combat/fighter/fighter.h"
#include "feature/quest/taskMgr.h"
#include "link/loginEnterView.h"
#include "screen/scene/services.h"
#include "sim/practiceFixture.h"
#include "world/object/ground.h"

namespace {

class ExBtnTest : public PracticeTest {
 protected:
  static constexpr int kGreeting = 40013, kSweeping = 40022;

  // The ring hands out this one, and the hero accepts it beside its NPC.
  void Accept(int quest, Vec2 place = {1900, 430}) {
    std::string table = *client.host.files.Read("script/setting/task_cfg.cfg");
    for (int other = 40001; other < 40030; ++other) {
      const std::size_t row = table.find("\n[" + std::to_string(other) + "]");
      if (other != quest && row != table.npos) table.erase(row, table.find('\n', row + 1) - row);
    }
    Write("task_cfg", table);
    LogIn();
    hero().SetPosition({place.x, 0, place.y});
    TaskMgr().AccTask(quest);
    Seconds(1);
  }
  static clsBaseFighter& hero() { return *HeroFighter(); }
  static Node& Place() {
    return *uiMgr().GetUiViewObj("main/mainSceneUi")->GetCompsByName("ExBtnNode");
  }
  void TapButton(int place) {
    const Ref<Node> panel = Place().Children()[place - 1];
    Tap(panel->ConvertToWorldSpace(0, 0));
  }
  static bool IsDone(int quest) { return TaskMgr().CheckAllTaskStatus(quest, TASK_STATUS_SUB); }
};

TEST_F(ExBtnTest, AGestureIsReportedIfItIsTheOneThatIsWanted) {
  Accept(kGreeting);
  ASSERT_EQ(Place().Children().size(), 4u);
  TapButton(2);
  EXPECT_TRUE(hero().limit.IsOn("Frozen"));
  Seconds(5.5);
  EXPECT_TRUE(Shows("对方好像不喜欢这个动作"));
  EXPECT_TRUE(hero().limit.IsOn("ExBtnFaint"));
  EXPECT_FALSE(IsDone(kGreeting));
  Seconds(10);
  EXPECT_FALSE(hero().limit.IsOn("ExBtnFaint"));
  TapButton(1);
  Seconds(5.5);
  EXPECT_TRUE(IsDone(kGreeting));
  EXPECT_TRUE(Place().Children().empty());
}

TEST_F(ExBtnTest, AGestureNeedsItsNpcAtHand) {
  Accept(kGreeting);
  TapButton(1);
  hero().SetPosition({1900, 0, 900});
  Seconds(5.5);
  EXPECT_TRUE(Shows("请先走到任务目标身边"));
  EXPECT_FALSE(IsDone(kGreeting));
  exbtnMgr().CheckTaskBtn();
  Seconds(0.2);
  EXPECT_EQ(Place().Children().size(), 4u);  // not too far off yet
  hero().SetPosition({1900, 0, 1100});
  exbtnMgr().CheckTaskBtn();
  Seconds(0.2);
  EXPECT_TRUE(Place().Children().empty());
}

TEST_F(ExBtnTest, TheButtonIsThereAfterTheNextLoginHoweverSlowTheLinkIs) {
  Accept(kSweeping);
  ReturnToLogin();
  UseCable();
  faults.delay = 6;
  LogIn();
  Seconds(1);
  EXPECT_EQ(Place().Children().size(), 1u);
}

TEST_F(ExBtnTest, WhatIsGatheredIsClearedAwayAndGrowsElsewhere) {
  constexpr int kGathering = 40027, kHerbs = 2076;
  Accept(kGathering, {1660, 2150});
  const auto place = [] { return GetNpcById(kHerbs)->GetPosition(); };
  for (int count = 1; count <= 3; ++count) {
    const Vec3 before = place();
    hero().SetPosition({before.x + 100, 0, before.z});
    exbtnMgr().CheckTaskBtn();
    Seconds(0.2);
    ASSERT_EQ(Place().Children().size(), 1u);
    TapButton(1);
    Seconds(6);
    EXPECT_GT(GroundDistance(place(), before), 700);
    EXPECT_EQ(IsDone(kGathering), count == 3);
  }

  const Value smith = GetNpcById(1012)->GetUid();
  for_caller().Send("s_nobj_die"_n, {smith});
  Seconds(0.5);
  EXPECT_TRUE(GetNpcById(1012));
}

TEST_F(ExBtnTest, OthersInTheCitySeeTheEffect) {
  Accept(kSweeping);
  Join("veteran");
  Both(4);
  const auto effects = [this] {
    const Client::Scope current(other->client);
    return std::ranges::count_if(other->log, [](const std::string& line) {
      return line.find("c_nobj_playeffect") != line.npos;
    });
  };
  EXPECT_EQ(effects(), 0);
  ASSERT_EQ(Place().Children().size(), 1u);
  TapButton(1);
  TapButton(1);  // too soon
  Both(2);
  EXPECT_EQ(effects(), 1);
  EXPECT_TRUE(IsDone(kSweeping));
}

}  // namespace
