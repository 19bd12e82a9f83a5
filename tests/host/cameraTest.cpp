/*
 * Checks where the camera stands and looks, and how it maps between the world and the picture. The
 * fixture lets it follow a hero at (100, 0, 200), and most expected values follow from that place,
 * the distance, height and yaw, and the offset of the target. Tests that place the camera by hand
 * first stop the following.
 */
#include <numbers>

#include "host/sceneFixture.h"

namespace {

constexpr double kPi = std::numbers::pi;

class CameraTest : public SceneTest {
 protected:
  CameraTest() {
    host.world.Add(hero);
    hero->SetPosition({100, 0, 200});
    host.camera.SetFollow(hero);
    // Distance, height and yaw, all seen from the hero: the eye is at z = 200 - 750 = -550 and y =
    // 650. The offset set next moves the target only and adds nothing to the eye's height.
    host.camera.SetInfo(750, 650, kPi);  // behind a hero that looks along +z
    host.camera.SetOffset({0, 200, 0});
  }
  Camera& camera = host.camera;
  Hold<Model> hero = host.models.CreateModel("model/hero");
};

TEST_F(CameraTest, FollowsItsNodeAtOnce) {
  EXPECT_THAT(camera.Eye(), IsAt(100, 650, -550));
  EXPECT_THAT(camera.Target(), IsAt(100, 200, 200));
  hero->SetPosition({0, 10, 0});
  EXPECT_THAT(camera.Eye(), IsAt(0, 660, -750));
  // The eye relative to the node: (0, 660, -750) less (0, 10, 0).
  EXPECT_THAT(camera.GetInfo(), IsAt(0, 650, -750));
}

TEST_F(CameraTest, HasALeftHandedPicture) {
  camera.SetInfo(750, 200, kPi);  // level
  EXPECT_THAT(camera.Forward(), IsAt(0, 0, 1));
  EXPECT_THAT(camera.Right(), IsAt(1, 0, 0));
  EXPECT_THAT(camera.Up(), IsAt(0, 1, 0));
  // Counted along right, up and forward, and added to eye and target alike, so the direction of
  // view stays the same.
  camera.SetParallelOffset({50, -50, 10});
  EXPECT_THAT(camera.Eye(), IsAt(150, 150, -540));
  EXPECT_THAT(camera.Target(), IsAt(150, 150, 210));
  camera.SetInfo(750, 200, kPi / 2);
  EXPECT_THAT(camera.Forward(), IsAt(-1, 0, 0));
  EXPECT_THAT(camera.Eye(), IsAt(840, 150, 250));  // 50 along (0, 1), 10 along (-1, 0)
}

TEST_F(CameraTest, RotationIsThatOfAModelWithTheSameView) {
  camera.SetFollow(nullptr);
  camera.LookAt({}, {1, 2, 3}, {0.3, 1, 0});
  const Transform model = Transform::Of({}, camera.Rotation(), 1);
  const Vec3 forward = camera.Forward();
  // A model looks along its own -z, so that axis has to match the camera's forward.
  EXPECT_THAT(model.Direction({0, 0, -1}), IsAt(forward.x, forward.y, forward.z));
  const Vec3 up = camera.Up();
  EXPECT_THAT(model.Direction({0, 1, 0}), IsAt(up.x, up.y, up.z));
}

TEST_F(CameraTest, StaysWhereItIsWhenItsNodeGoes) {
  hero->SetPosition({0, 0, 0});
  host.world.Remove(hero);
  hero = nullptr;
  host.Advance(33);
  EXPECT_FALSE(camera.GetFollow());
  EXPECT_THAT(camera.Eye(), IsAt(0, 650, -750));
  EXPECT_THAT(camera.Target(), IsAt(0, 200, 0));
}

TEST_F(CameraTest, IsPlacedByHandOnlyWhileItFollowsNothing) {
  camera.LookAt({1, 2, 3}, {4, 5, 6});
  EXPECT_THAT(camera.Eye(), IsAt(100, 650, -550));
  camera.SetFollow(nullptr);
  // Eye and target coincide, which gives no direction, so the call changes nothing.
  camera.LookAt({1, 2, 3}, {1, 2, 3});
  EXPECT_THAT(camera.Eye(), IsAt(100, 650, -550));
  camera.LookAt({1, 2, 3}, {4, 5, 6});
  camera.SetPosition({0, 0, 0});
  EXPECT_THAT(camera.Eye(), IsAt(0, 0, 0));
  EXPECT_THAT(camera.Target(), IsAt(4, 5, 6));
  camera.SetFollow(hero);  // distance, height and yaw have been kept
  EXPECT_THAT(camera.Eye(), IsAt(100, 650, -550));
}

TEST_F(CameraTest, ProjectsWithYUp) {
  camera.SetFollow(nullptr);
  camera.LookAt({0, 100, 0}, {0, 100, 1});
  camera.SetFov(90);
  EXPECT_THAT(camera.Project({0, 100, 500}), IsAt(640, 360, 500));
  // With 90 degrees over a height of 720, one unit at distance 1 covers 360 pixels. So x = 640 +
  // 360 * 360 / 360 = 1000 and y = 360 + 100 = 460.
  EXPECT_THAT(camera.Project({360, 200, 360}), IsAt(1000, 460, 360));
  // Behind the camera the depth's size is used for dividing, and only the returned z tells the
  // side. A depth of 0 is treated like 1 in the next check.
  EXPECT_THAT(camera.Project({360, 200, -360}), IsAt(1000, 460, -360));
  EXPECT_THAT(camera.Project({1, 100, 0}), IsAt(1000, 360, 0));
}

TEST_F(CameraTest, ATouchLooksWhereThePictureIs) {
  // A picture of 1280 x 720 on a screen 960 high leaves bars of (960 - 720) / 2 = 120 above and
  // below.
  Host tablet{{.package = folder.Path(),
               .writable = folder / "tablet",
               .device = {1280, 960},
               .quiet = true}};
  tablet.camera.LookAt({}, {0, 0, 1});
  tablet.camera.SetFov(90);
  const Vec3 corner = tablet.camera.Towards(1280, 120);  // of the picture, below a bar of 120
  EXPECT_THAT(corner * (1 / corner.z), IsAt(1280.0 / 720, 1, 1));
}

}  // namespace
