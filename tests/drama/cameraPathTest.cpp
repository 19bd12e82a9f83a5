#include "drama/cameraPath.h"

#include <gmock/gmock.h>

#include "core/math.h"

namespace {

int FramesOf(CameraPath path, Vec3& eye, ViewAngles& angles) {
  int frames = 1;
  while (!path.Step(eye, angles) && frames < 1000) ++frames;
  return frames;
}

void ExpectNear(const Vec3& found, const Vec3& wanted) {
  EXPECT_LT(math::distance3(found, wanted), 0.01) << found.x << ", " << found.y << ", " << found.z;
}

TEST(CameraPathTest, AnglesAndDirectionsAgree) {
  ExpectNear(ViewDirection({90, 0, 0}), {1, 0, 0});
  ExpectNear(ViewDirection({0, 90, 0}), {0, 1, 0});
  const ViewAngles angles = AnglesBetween({10, 0, 0}, {0, 0, 0});
  EXPECT_NEAR(angles.H, 270, 1e-9);
  ExpectNear(RolledUp({}, {0, 0, 5}, 0), {0, 1, 0});
  ExpectNear(RolledUp({}, {0, 0, 5}, 90), {-1, 0, 0});
  ExpectNear(RolledUp({}, {0, 5, 0}, 30), {0, 1, 0});  // a roll means nothing there
}

TEST(CameraPathTest, AStraightMoveArrivesTogetherOnAllAxes) {
  Vec3 eye{0, 100, 0};
  ViewAngles angles{350, 0, 0};
  CameraPath path;
  path.MoveTo(eye, {30, 100, 40}, 10);
  path.H = AxisGlide{370, 2.5};
  EXPECT_EQ(FramesOf(path, eye, angles), 10);
  ExpectNear(eye, {30, 100, 40});
  EXPECT_EQ(angles.H, 370);
}

TEST(CameraPathTest, WhatWouldNeverArriveIsThereAtOnce) {
  for (const double speed : {0.0, -3.0}) {
    Vec3 eye;
    ViewAngles angles;
    CameraPath path;
    path.V = AxisGlide{40, speed};
    EXPECT_EQ(FramesOf(path, eye, angles), 1);
    EXPECT_EQ(angles.V, 40);
  }
  Vec3 eye;
  ViewAngles angles;
  CameraPath path;
  path.MoveTo(eye, {5, 5, 5}, 0);
  EXPECT_EQ(FramesOf(path, eye, angles), 1);
  ExpectNear(eye, {5, 5, 5});
}

TEST(CameraPathTest, ALevelOrbitKeepsItsHeight) {
  for (const bool isLevel : {true, false}) {
    Vec3 eye{0, 100, 100};
    ViewAngles angles;
    CameraPath path;
    path.orbit.emplace(Vec3{}, eye, Vec3{0, 1, 0}, AxisGlide{180, 10}, isLevel);
    EXPECT_EQ(FramesOf(path, eye, angles), 18);
    ExpectNear(eye, isLevel ? Vec3{0, 100, -100} : Vec3{0, -100, -100});
  }
}

}  // namespace
