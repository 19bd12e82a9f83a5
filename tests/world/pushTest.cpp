#include "screen/view/sceneUnitMgr.h"
#include "world/actorFixture.h"
#include "world/object/findPathMgr.h"

namespace {

class PushTest : public ActorTest {
 protected:
  // How far along x and z it has come after so many frames of a skill.
  Vec3 Pushed(int frames) {
    actor.CallState(Skill);
    Frames(frames);
    const Vec3 way = actor.GetPosition() - kSpot;
    actor.SetPosition(kSpot);
    return way;
  }

  clsForceMoveComp& force = *actor.GetCompObj<clsForceMoveComp>();
  clsPhysicalComp& physics = *actor.GetCompObj<clsPhysicalComp>();
};

TEST_F(PushTest, AForcedMoveHoldsEachSpeedForItsFramesAndTellsItsEnd) {
  const std::pair<ForceMove, int> cases[] = {
      {{{10, 5}, {3, 2}}, 40},
      {{{10, 5}, {3, 2}, true}, -40},
      {{{10, 5, 7}, {3, 2}}, 40},
      {{{10, 5}, {0, 2}}, 10},
      {{}, 0},
  };
  for (const auto& [move, way] : cases) {
    actor.CallState(Skill, true);
    Sent();
    force.StartForceMove(move);
    EXPECT_THAT(Pushed(8), IsAt(Vec3{0, 0, static_cast<double>(way)}));
    EXPECT_FALSE(force.IsForceMove());
    EXPECT_THAT(Sent(), Contains(testing::EndsWith(Line("", {1'000'000, (1000 + way) * 1000}))));
  }
}

TEST_F(PushTest, AForcedMoveEndsWithTheSkillAndAtAWall) {
  force.StartForceMove({{10}, {20}});
  Pushed(5);
  EXPECT_EQ(force.GetRest().distance, 150);
  actor.CallState(Hit);
  Frames(2);
  EXPECT_THAT(actor.GetPosition(), IsAt(kSpot));

  Wall(kSpot, 0, 2);
  actor.CallState(Skill, true);
  force.StartForceMove({{100}, {10}});
  EXPECT_LT(Pushed(12).z, 2 * Const::GRID_SIZE);
}

TEST_F(PushTest, SteeringTakesTheShorterTurnAcrossTheSeamOfTheCircle) {
  actor.SetRotationY(0.1);
  actor.SetMoveCmd(Const::PI - 0.5);
  force.StartForceMove({{10}, {2}, false, true, 0.2});
  Pushed(2);
  EXPECT_NEAR(actor.GetRotationY(), -0.3, 1e-6);
}

TEST_F(PushTest, TheServersMoveEndsAtItsPointWhateverTheListsSay) {
  const std::pair<ForceMove, double> cases[] = {
      {{{10}, {2}}, 300}, {{{200}, {9}}, 300}, {{{0}, {9}}, 0}, {{}, 300}};
  for (const auto& [move, way] : cases) {
    force.ServerStartForceMove(move, kSpot.x + way, kSpot.z);
    EXPECT_THAT(Pushed(3), IsAt(Vec3{way, 0, 0}));
  }
}

TEST_F(PushTest, GravityGoesByTheStateAndRestsInAHitStopOrAHover) {
  const std::tuple<ActState, bool, double> cases[] = {
      {Stun, false, 7.5}, {Stun, true, 6}, {JumpDown, false, 4}, {AirA1, false, 10}};
  for (const auto& [state, IsFixG, speed] : cases) {
    actor.SetPosition(kSpot + Vec3{0, 500, 0}, false);
    actor.CallState(state, true);
    Frames();
    actor.SetSpeed({.step = {0, 10, 0}, .IsFixG = IsFixG});
    Frames();
    EXPECT_EQ(actor.GetSpeed()->step.y, speed) << StateName(state).Str();
  }
  actor.CallState(Stun, true);
  const Vec3 held = actor.GetPosition();
  actor.reactions.m_HitStop = actor.GetSceneFrame() + 5;
  Frames(4);
  physics.StartHover();
  Frames(10);
  EXPECT_THAT(actor.GetPosition(), IsAt(held));
  EXPECT_TRUE(FramesUntil([&] { return !actor.GetSpeed(); }));
  EXPECT_THAT(actor.GetPosition(), IsAt(kSpot));
  EXPECT_THAT(Sent(), Not(Contains(HasSubstr("s_sync_pos")))) << "this client does not drive it";
}

TEST_F(PushTest, TheMarkerShowsJustWhileTheHeroIsOnItsWay) {
  int arrivals = 0;
  const auto walk = [&](const Vec3& to) {
    FindPathMgr().Move2TargetPos(
        nullptr, to, [&] { ++arrivals; }, 200);
    return SceneUnitMgr().IsInAutoMove();
  };
  EnterTown();
  EXPECT_FALSE(walk(kStart + Vec3{150, 0, 0}));
  EXPECT_EQ(arrivals, 1);
  EXPECT_TRUE(walk(kStart + Vec3{900, 0, 0}));
  EXPECT_TRUE(walk(kStart + Vec3{0, 0, 900})) << "in place of another walk";
  EXPECT_TRUE(FramesUntil([&] { return !SceneUnitMgr().IsInAutoMove(); }));
  EXPECT_EQ(arrivals, 2);
  BoundHero()->limit.On("Frozen");
  EXPECT_FALSE(walk(kStart));
  EXPECT_EQ(arrivals, 2);
}

}  // namespace
