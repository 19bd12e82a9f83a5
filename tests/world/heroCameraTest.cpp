#include "world/objectFixture.h"

namespace {

class HeroCameraTest : public ObjectTest {
 protected:
  void Steps(int count) {
    while (count-- > 0) hero.OnUpdate();
  }
  // A key of the hero's animation, from ahead of it and beside.
  void Key(int mode, double percent = 1) { hero.aniCamera.OnAniCamera(kEye, kAim, mode, percent); }

  static constexpr Vec3 kEye{120, 260, -300}, kAim{20, 150, 0};
  clsSceneObj& hero = EnterField();
  Camera& camera = client.host.camera;
  const Vec3 usualEye = camera.Eye();
};

TEST_F(HeroCameraTest, AGlideIsEvenAndCountsOnWhenAimedAnew) {
  Scene().SetCamera({}, 300, {});
  hero.ChangeCameraHeight(800);
  Steps(4);
  EXPECT_DOUBLE_EQ(Scene().GetCameraHeight(), 500);
  hero.ChangeCameraHeight(640);
  Steps(1);
  EXPECT_DOUBLE_EQ(Scene().GetCameraHeight(), 550);
  Steps(9);
  EXPECT_EQ(Scene().GetCameraHeight(), 640);
  Steps(60);
  EXPECT_FALSE(hero.IsInAniCamera());

  Spawn(kBody, {900, 0, 900}).ChangeCameraHeight(200);
  Seconds(1);
  EXPECT_EQ(Scene().GetCameraHeight(), 640) << "only the hero leads the camera";
}

TEST_F(HeroCameraTest, TheEndOfAnAnimationBringsTheDistanceBack) {
  const double usual = Scene().GetCameraDistance();
  RunCue(hero, "anicameradist", {"0.5", "3"});
  Steps(4);
  EXPECT_EQ(Scene().GetCameraDistance(), usual / 2);
  Seconds(2);
  EXPECT_EQ(Scene().GetCameraDistance(), usual);
}

TEST_F(HeroCameraTest, ACueTurnsTheCameraBehindTheHeroUnlessItLooksAway) {
  const double yaw = Scene().GetCameraRadian();
  hero.SetRotationY(yaw + 2);
  RunCue(hero, "anicamerarad", {"-1", "5", "1"});
  EXPECT_FALSE(hero.IsInAniCamera());
  RunCue(hero, "anicamerarad", {"-1", "5"});
  Steps(6);
  EXPECT_NEAR(Scene().GetCameraRadian(), yaw + 2, 1e-6);
}

TEST_F(HeroCameraTest, AShotIsReachedExactlyAndLeftAgain) {
  hero.SetRotationY(Scene().GetCameraRadian());
  const auto inWorld = [&](const Vec3& point) { return hero.GetEntity()->ToWorld(point); };
  const std::pair<int, int> waysOut[] = {{2, 9}, {3, 0}};  // the key and its frames
  for (const auto& [leaving, frames] : waysOut) {
    Key(-1, 0);
    EXPECT_THAT(camera.Eye(), IsAt(usualEye));
    Key(-1);
    EXPECT_THAT(camera.Eye(), IsAt(inWorld(kEye)));
    EXPECT_THAT(camera.Forward(), IsAt(math::normalize(inWorld(kAim) - inWorld(kEye))));
    Key(0);
    EXPECT_FALSE(camera.GetFollow());
    EXPECT_THAT(camera.Target(), IsAt(inWorld(kAim)));
    Key(leaving);
    Steps(frames);
    EXPECT_THAT(camera.Eye(), IsAt(usualEye)) << leaving;
    EXPECT_FALSE(hero.IsInAniCamera());
  }
  Key(0);
  EXPECT_TRUE(camera.GetFollow()) << "a key that aims means nothing without a shot";
}

TEST_F(HeroCameraTest, ARefusalLastsOnlyAsLongAsTheAnimation) {
  hero.limit.On("Drama");
  Key(-1);
  hero.limit.Off("Drama");
  EXPECT_EQ(camera.Eye(), usualEye);
  hero.GetActionComp().PlayAnimation("next");
  Key(-1);
  EXPECT_NE(camera.Eye(), usualEye);
}

TEST_F(HeroCameraTest, ABoundShotCoversTheSceneUntilItsAnimationEnds) {
  hero.bindCamera.InitBindCamera();
  RunCue(hero, "bindcamera", {"", "", "30", "1"});
  hero.SetPosition(kStart + Vec3{100, 0, 0});
  hero.ChangeCameraHeight(200);
  Steps(1);
  EXPECT_THAT(camera.Eye(), IsAt(hero.GetPosition() + Vec3{0, 150, -400}));
  EXPECT_EQ(camera.GetFov(), 30);
  EXPECT_FALSE(host().world.shown.terrain);
  Seconds(1.1);
  EXPECT_TRUE(host().world.shown.terrain);
  EXPECT_EQ(camera.GetFov(), 60);
  EXPECT_THAT(camera.Eye(), IsAt(usualEye + Vec3{100, 0, 0}));
}

TEST_F(HeroCameraTest, AnothersBoundShotStaysBeforeWallsAndEndsWithIt) {
  clsSceneObj& boss = Spawn(kBody, {1000, 0, 300});  // the edge of the map is behind it
  RunCue(boss, "bindcamera");
  EXPECT_TRUE(camera.GetFollow());
  RunCue(boss, "bindcamera", {"1"});
  EXPECT_NEAR(camera.Eye().z, 64, 1);
  Remove(boss);
  EXPECT_THAT(camera.Eye(), IsAt(usualEye));
}

}  // namespace
