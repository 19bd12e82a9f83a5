/*
 * Checks the conversions from device pixels, widget points and world positions to the design
 * screen of 1280 by 720 units, on a screen wider than that shape so that the free margin counts,
 * too.
 */
#include "base/screenPoint.h"

#include <gmock/gmock.h>

#include "base/const.h"
#include "support/testClient.h"

namespace {

class ScreenPoint : public testing::Test {
 protected:
  static HostOptions Wide(const TestFolder& folder) {
    HostOptions options = QuietOptions(folder);
    options.device = {2340, 1080};  // scale 1.5, 210 pixels free on either side
    return options;
  }

  ScreenPoint() { client.Add<class Const>(); }

  TestFolder folder;
  Client client{Wide(folder)};
  Client::Scope scope{client};
};

TEST_F(ScreenPoint, DevicePixelsBecomeDesignUnits) {
  EXPECT_EQ(math::ConvertPointUIWorldSpace(210, 0), (Vec2{0, 0}));
  // The margin goes first, then the scale: (2130 - 210) / 1.5 = 1280 and 1080 / 1.5 = 720.
  EXPECT_EQ(math::ConvertPointUIWorldSpace(210 + 1920, 1080), (Vec2{1280, 720}));
}

TEST_F(ScreenPoint, PointsOfWidgets) {
  const Hold<Node> widget = host().gui.CreatePanel();
  widget->SetSize(100, 40);
  widget->SetPosition(210, 150);
  widget->SetAnchorPoint(0, 0);
  host().gui.SetRoot(widget);
  // The offset counts in device pixels: (210 + 30 - 210) / 1.5 = 20 and 150 / 1.5 = 100. Without a
  // widget the point comes back unchanged.
  EXPECT_EQ(math::ConvertToUIWorldSpace(widget, 30, 0), (Vec2{20, 100}));
  EXPECT_EQ(math::ConvertToUIWorldSpace({}, 30, 0), (Vec2{30, 0}));
}

TEST_F(ScreenPoint, TheMiddleOfTheViewIsTheMiddleOfTheScreen) {
  host().camera.LookAt({0, 100, -500}, {0, 100, 0}, {0, 1, 0});
  const Vec3 middle = math::WorldToScreen({0, 100, 0});
  EXPECT_NEAR(middle.x, 640, 1e-6);
  EXPECT_NEAR(middle.y, 360, 1e-6);
  // z is the distance from the camera, here from -500 to 0.
  EXPECT_NEAR(middle.z, 500, 1e-6);
  EXPECT_LT(math::WorldToScreen({0, 150, 0}).y, 360);  // y points down
}

}  // namespace
