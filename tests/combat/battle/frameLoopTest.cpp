#include "combat/battle/stageFrames.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/skill/combatMgr.h"
#include "sim/stageFixture.h"

namespace {

// Notes in which of the scene's steps it has moved.
class Mover : public clsBaseSceneObj {
 public:
  void OnUpdate() override { moves.push_back(Cur3DScene()->GetTotalFrame() - first); }

  const int first = Cur3DScene()->GetTotalFrame();
  std::vector<int> moves;
};

class FrameLoopTest : public StageTest {
 protected:
  int StepsIn(double seconds) {
    const int before = battle.GetTotalFrame();
    Seconds(seconds);
    return battle.GetTotalFrame() - before;
  }
  const Mover& AddMover() {
    return static_cast<Mover&>(battle.GetFighterMap().Add(std::make_unique<Mover>()));
  }
  using Numbers = std::vector<double>;

  clsCombatScene& battle = EnterStage();
};

TEST_F(FrameLoopTest, TimeoutsCountStepsAndMayChangeEachOther) {
  FrameTimeouts& timeouts = battle.timeouts;
  Lines fired;
  const int start = battle.GetTotalFrame();
  const auto note = [&](const char* name) {
    return [&, name] { fired.push_back(Line(name, {battle.GetTotalFrame() - start})); };
  };
  int doomed = 0;
  timeouts.SetTimeOut(1.5, note("half"));
  timeouts.SetTimeOut(0, note("past"));
  timeouts.SetTimeOut(1, [&] {
    timeouts.RemoveTimeOut(doomed);
    timeouts.SetTimeOut(0, note("nested"));
    Fail("one fault");
  });
  doomed = timeouts.SetTimeOut(1, note("removed"));
  timeouts.SetTimeOut(1, note("after the fault"));
  for (int step = 0; step < 3; ++step) battle.loop.OneStep();
  EXPECT_THAT(fired, ElementsAre("past 1", "after the fault 1", "half 2", "nested 2"));
  EXPECT_EQ(std::exchange(errors, {}).size(), 1u);

  fired.clear();
  timeouts.SetTimeOut(60, note("of the last battle"));
  EnterStage();
  Seconds(3);
  EXPECT_THAT(fired, IsEmpty());
}

TEST_F(FrameLoopTest, SlowMotionGoesThroughItsSegmentsAndBackToTheUsualPace) {
  battle.loop.ChangeUpdateRate(Numbers{0.5, 0.25}, Numbers{15, 15});
  battle.loop.ChangeUpdateRate(Numbers{0.1}, Numbers{99});
  EXPECT_TRUE(battle.IsPause());
  EXPECT_NEAR(StepsIn(1), 15, 1);
  EXPECT_NEAR(StepsIn(2), 15, 1);
  EXPECT_NEAR(StepsIn(2), 60, 5);

  battle.loop.ChangeUpdateRate(Numbers{0}, Numbers{5});
  battle.loop.ChangeUpdateRate(Numbers{0.5}, Numbers{5, 5});
  battle.loop.ChangeUpdateRate({}, {});
  EXPECT_FALSE(battle.IsPause());
}

TEST_F(FrameLoopTest, AFreeHeroMovesInEveryStepAndTheOthersNowAndThen) {
  const struct {
    const char *rates, *frames, *role, *groups;
    std::vector<int> others;
    int hero;
  } cases[] = {{"0.25", "8", "1", "", {1, 4, 8}, 8},
               {"0", "8", "", "", {1}, 1},
               {"0,0.5", "4,4", "", "{2},{1}", {1, 5, 6, 8}, 8}};
  for (const auto& [rates, frames, role, groups, others, hero] : cases) {
    const Mover& mover = AddMover();
    const int before = BoundHero()->GetObjFrame();
    battle.ChangeUpdateRateOfFree(AnimEvent(
        Table{{"Param1", rates}, {"Param2", frames}, {"Param3", role}, {"Param4", groups}}));
    ASSERT_TRUE(FramesUntil([&] { return !battle.IsPause(); }));
    EXPECT_EQ(mover.moves, others) << rates;
    EXPECT_EQ(BoundHero()->GetObjFrame() - before, hero) << rates;
  }
}

TEST_F(FrameLoopTest, AnUltimateHoldsTheOthersUpForAMoment) {
  clsBaseFighter& hero = *HeroFighter();
  hero.SetOp(hero.GetMaxOp());
  CombatMgr::CastSkill(hero, SkillSlot::FinalSkill);
  EXPECT_TRUE(FramesUntil([&] { return battle.IsPause(); }, 30));
  EXPECT_TRUE(FramesUntil([&] { return !battle.IsPause(); }, 30));
}

TEST_F(FrameLoopTest, TheStageRestsUntilTheLastPausingFrameHasClosed) {
  battle.loop.ChangeUpdateRate(Numbers{0.5}, Numbers{5});
  battle.frames().ShowExitFrame();
  battle.frames().ShowRoleIntroduceFrame();
  battle.frames().HideExitFrame();
  EXPECT_EQ(StepsIn(1), 0);
  battle.frames().CloseRoleIntroduceFrame();
  EXPECT_NEAR(StepsIn(1), 30, 1);
}

TEST_F(FrameLoopTest, NothingCoversTheStarsAndFailureReplacesTheRevival) {
  StageFrames& frames = battle.frames();
  frames.ShowRebornFrame();
  frames.ShowExitConfirm({});
  frames.ShowPassFail();
  EXPECT_FALSE(frames.Get(StageFrames::kReborn) || frames.Get(StageFrames::kExitConfirm));
  frames.OnVictory();
  frames.ShowEvaluate({});
  frames.OnHeroDead();
  frames.ShowRebornFrame();
  frames.ShowPassFail();
  EXPECT_FALSE(frames.Get(StageFrames::kReborn) || frames.Get(StageFrames::kPassFail));
}

class OnlineBattleTest : public GameTest {
 protected:
  clsCombatScene& EnterBattle() {
    if (!UserMgr().Hero()) LogIn();
    Enter(100);
    return *CurBattle();
  }
};

TEST_F(OnlineBattleTest, EveryBattleCatchesUpWithAShortStallButNotWithALongOne) {
  for (const auto& [stall, steps] : {std::pair(25, 1), std::pair(10, 10)}) {
    const clsCombatScene& battle = EnterBattle();
    const int before = battle.GetTotalFrame();
    client.Step(stall * Host::kFrameMs);
    EXPECT_NEAR(battle.GetTotalFrame() - before, steps, 1) << stall;
  }
}

TEST_F(OnlineBattleTest, AFramesReportsLeaveTogetherAndTheLastLaunchCounts) {
  CombatReports& reports = EnterBattle().reports;
  reports.SubHp({.SubUid = 8, .SubValue = 30});
  reports.SubHp({.SubUid = 8, .SubValue = 40});
  reports.HitFly({8, 7, {1, 2}, 3, 4});
  reports.HitFly({8, 7, {5, 6.5}, 7, 8, true, 90});
  reports.HitBack({8, 7, {1, 2}, 3, 2, 50, 60});
  Frames(3);
  EXPECT_THAT(Sent(), testing::UnorderedElementsAre(testing::ContainsRegex("^s_sub_hp .*30.*40"),
                                                    "s_hit_fly 8 7 5000 6500 7000 8 3 90",
                                                    "s_hit_back 8 7 1000 2000 3 2 50 60"));
}

}  // namespace
