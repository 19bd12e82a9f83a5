/*
 * Checks the on-screen stick by pressing, moving and lifting fingers on a scaled root, then
 * reading its radius, direction and position.
 */
#include "screen/scene/sceneMgr.h"
#include "screen/screenFixture.h"
#include "screen/widget/comp2DJoystick.h"

namespace {

// A stick at (160, 570) of the design screen, on a device twice as large with a margin at the left.
class JoystickTest : public ScreenTest {
 protected:
  JoystickTest() : ScreenTest({2660, 1440}) {
    client.Add<SceneMgr>();
    root->SetPosition(50, 0);
    root->SetScale(2);
    stick.OnCreate();
    stick.SetPosition(160, 570);
    stick.JoinIn(root);
  }
  // Offsets from the stick's home, design pixels.
  void DownAt(double x, double y, int id = 0) { Down(50 + 2 * (160 + x), 2 * (570 + y), id); }
  void MoveTo(double x, double y, int id = 0) { Move(50 + 2 * (160 + x), 2 * (570 + y), id); }
  void UpAt(double x, double y, int id = 0) { Up(50 + 2 * (160 + x), 2 * (570 + y), id); }

  clsComp2DJoystick stick;
};

TEST_F(JoystickTest, TheKnobFollowsTheFinger) {
  // Four pixels off the middle do not count as a direction yet.
  DownAt(0, -4);
  EXPECT_EQ(stick.GetDirRadius(), 0);
  MoveTo(30, -40);
  EXPECT_EQ(stick.GetDirRadius(), 50);
  // The sine belongs to x and the cosine to y: 30 / 50 and -40 / 50, with y pointing down.
  EXPECT_DOUBLE_EQ(stick.GetAngleSin(), 0.6);
  EXPECT_DOUBLE_EQ(stick.GetAngleCos(), -0.8);
  MoveTo(0, -100);
  // The radius stops at 90 however far the finger goes.
  EXPECT_EQ(stick.GetDirRadius(), 90);
  UpAt(0, -100);
  EXPECT_EQ(stick.GetDirRadius(), 0);
}

TEST_F(JoystickTest, AFarFingerPullsTheStickAlong) {
  DownAt(0, 0);
  MoveTo(200, 0);
  // The stick itself moves by 90, from 160 to 250, and goes home when the finger lifts.
  EXPECT_EQ(stick.GetPosition(), (Vec2{250, 570}));
  EXPECT_EQ(stick.GetDirRadius(), 90);
  UpAt(200, 0);
  EXPECT_EQ(stick.GetPosition(), (Vec2{160, 570}));

  DownAt(0, 120);  // no farther than the edge of the screen
  EXPECT_EQ(stick.GetPosition(), (Vec2{160, 620}));
  EXPECT_EQ(stick.GetDirRadius(), 0);
  // The finger is at the stick's home, but the stick now sits at 620, so it points 50 up.
  MoveTo(0, 0);
  EXPECT_EQ(stick.GetDirRadius(), 50);
}

TEST_F(JoystickTest, AStickThatAViewHasTakenFromTheFingerIsReleasedWithoutAWord) {
  DownAt(0, -50);
  // The finger is still down here. Its later release finds no press to end and must not be logged,
  // and the next press has to work as usual.
  stick.Cancel();
  EXPECT_EQ(stick.GetDirRadius(), 0);
  UpAt(0, -50);
  EXPECT_THAT(log, testing::IsEmpty());
  DownAt(0, -50);
  UpAt(0, -50);
  EXPECT_EQ(stick.GetDirRadius(), 0);
}

TEST_F(JoystickTest, PressesAboveItReachWhatLiesBelow) {
  int met = 0;
  const Hold<Button> below = resMgr().CreateButton("全透明按钮");
  below->SetSize(1280, 720);
  below->SetPosition(640, 360);
  below->On(UiEvent::OnLButtonDown, [&] { ++met; });
  root->AddChild(below, true);
  // The upper edge of the stick's area lies between 147 and 149 above its middle: the first press
  // reaches the button below, the second does not.
  DownAt(0, -149);
  EXPECT_EQ(met, 1);
  UpAt(0, -149);
  DownAt(0, -147);
  EXPECT_EQ(met, 1);
}

TEST_F(JoystickTest, ASecondFingerTakesTheStickOver) {
  DownAt(50, 0, 1);
  DownAt(0, 50, 2);
  // The first finger has lost the stick, so neither its move nor its release changes what the
  // second one set.
  MoveTo(-50, 0, 1);
  EXPECT_EQ(stick.GetAngleCos(), 1);
  UpAt(-50, 0, 1);
  EXPECT_EQ(stick.GetDirRadius(), 50);
  UpAt(0, 50, 2);
  EXPECT_EQ(stick.GetDirRadius(), 0);
}

}  // namespace
