#include "combat/battle/lockOn.h"

#include "combat/battle/aiming.h"
#include "combat/battle/cameraAni.h"
#include "combat/hud/hudFixture.h"
#include "host/input.h"

namespace {

TEST(Aiming, TheSameSpotHasNoBearing) {
  EXPECT_FALSE(aiming::YawTowards({5, 0, 5}, {5, 90, 5}));
  EXPECT_NEAR(*aiming::YawTowards({}, {0, 0, -10}), 0, 1e-6);
  EXPECT_NEAR(*aiming::YawTowards({}, {10, 0, 0}), -Const::PI_2, 1e-6);
}

TEST(Aiming, AGlideTakesTheShortWayAndEndsAtItsGoal) {
  const aiming::CameraPose start{600, 400, 3}, goal{800, 200, -3};
  aiming::CameraPose now = start;
  for (int step = 1; step <= 10; ++step) {
    now = aiming::GlideStep(start, goal, now, step, 10);
    EXPECT_GE(std::abs(now.yaw), 3);
    EXPECT_DOUBLE_EQ(now.distance, 600 + 20 * step);
  }
  EXPECT_EQ(now, goal);
}

class LockOnTest : public HudTest {
 protected:
  static LockOn& Lock() { return CurBattle()->lockOn(); }
  void Slide(double pixels) {
    Down({640, 250});
    Up({640 + pixels, 250});
  }
};

TEST_F(LockOnTest, TheHeroAimsAtWhomItFacesBest) {
  Play();
  SpawnDummy({0, 1000});  // too far
  Frames(10);
  EXPECT_FALSE(Lock().GetRemindEnemy());
  clsMonster& behind = SpawnDummy({0, -300});
  Frames(10);
  EXPECT_EQ(Lock().GetRemindEnemy(), &behind);
  SpawnDummy({200, 200});
  clsMonster& ahead = SpawnDummy({100, 800});
  Frames(10);
  EXPECT_EQ(Lock().GetRemindEnemy(), &ahead);

  Lock().SetAutoLock(true);
  EXPECT_EQ(Lock().GetLockEnemy(), &ahead);
  EXPECT_FALSE(Lock().GetRemindEnemy());
}

TEST_F(LockOnTest, AStageMayBeginWithItSwitchedOn) {
  PlayOwnStage("AutoLock = true, NoMercenary = true");
  const clsMonster& ahead = SpawnDummy({100, 800});
  Frames(10);
  EXPECT_EQ(Lock().GetLockEnemy(), &ahead);
}

TEST_F(LockOnTest, TheHeroStrikesAtWhomItHasLockedOn) {
  Play();
  clsMonster& behind = SpawnDummy({0, -150});
  Lock().SetAutoLock(true);
  client.host.Inject(input::KeyInput{'H', true});
  Frames(30);
  EXPECT_LT(behind.GetHp(), behind.GetMaxHp());
}

TEST_F(LockOnTest, ALostTargetIsReplacedAndTheLastOneLowersTheCamera) {
  Play();
  clsMonster &first = SpawnDummy({0, 300}), &second = SpawnDummy({300, 300});
  Lock().SetAutoLock(true);
  first.SetHp(0);
  EXPECT_EQ(Lock().GetLockEnemy(), &second);
  Hero().SetRotationY(Const::PI_2);
  Frames(10);
  EXPECT_EQ(Lock().GetLockEnemy(), &second) << "out of sight, but there is no other";
  second.SetHp(0);
  Frames(11);
  EXPECT_FALSE(Lock().GetLockEnemy());
  EXPECT_EQ(CurBattle()->GetCameraHeight(), 200);
}

TEST_F(LockOnTest, AWideSlideMovesTheLockToThatSide) {
  Play();
  clsMonster &left = SpawnDummy({-300, 400}), &middle = SpawnDummy({0, 400});
  clsMonster& right = SpawnDummy({300, 400});
  for (const auto& [pixels, target] : {std::pair(180, &middle), {181, &right}, {-181, &left}}) {
    Lock().SetLockEnemy(&middle);
    Slide(pixels);
    EXPECT_EQ(Lock().GetLockEnemy(), target) << pixels;
    EXPECT_EQ(Input().IsSuccessChangeLockEnemy(), target != &middle);
  }
}

TEST_F(LockOnTest, TheCameraTurnsOnlyToALoneEnemyThatAsksForIt) {
  Play();
  clsMonster &boss = SpawnDummy({400, 400}), &other = SpawnDummy({-500, 100});
  const auto gap = [this] {
    Seconds(3);
    return aiming::GapDegrees(CurBattle()->GetCameraRadian(), -0.75 * Const::PI);
  };
  Give(boss, {{"LockCamera", true}});
  EXPECT_NEAR(gap(), 45, 0.1);
  Give(boss, {{"LockCamera", false}});
  other.SetHp(0);
  EXPECT_NEAR(gap(), 45, 0.1);
  Give(boss, {{"LockCamera", true}});
  EXPECT_NEAR(gap(), 0, 0.1);
}

TEST_F(LockOnTest, ALeapThatIsCutOffGivesTheCameraBack) {
  Play();
  clsMonster& boss = SpawnDummy({400, 400});
  Give(boss, {{"LockCamera", true}});
  const auto gapAfter = [this](double seconds) {
    Seconds(seconds);
    return aiming::GapDegrees(CurBattle()->GetCameraRadian(), -0.75 * Const::PI);
  };
  boss.GetActionComp().PlayAnimation("leap");
  boss.targets.UnlockEnemy(true);
  EXPECT_NEAR(gapAfter(0.9), 45, 0.1);
  boss.CallState(ActState::Idle, true);
  EXPECT_NEAR(gapAfter(3), 0, 0.1);
}

TEST_F(LockOnTest, AGlideWithAModeIsNotDisturbed) {
  Play();
  CameraAni& camera = CurBattle()->cameraAni();
  camera.CameraAniTo(800, 300, 1, 4, Vec3{50, -50, 0}, true);
  camera.CameraAniTo(100, 100, 0, 4);
  Frames(3);
  EXPECT_EQ(CurBattle()->GetCameraDistance(), 800);
  EXPECT_EQ(host().camera.GetParallelOffset(), (Vec3{50, -50, 0}));
}

}  // namespace
