/*
 * Checks how the design screen of 1280 x 720 is fitted to devices of other shapes. Each test runs
 * once for every size in the list: one compares the bars with the area left free, the other taps a
 * button near the corner.
 */
#include "screen/view/letterbox.h"

#include "screen/screenFixture.h"

namespace {

class LetterboxTest : public ScreenTest, public testing::WithParamInterface<Size> {
 protected:
  LetterboxTest() : ScreenTest(GetParam()) { AdjustUILayout(root); }

  bool IsOnBar(double x, double y) {
    for (const Ref<Node>& bar : root->Children()) {
      if (bar->IsPositionInside(x, y)) return true;
    }
    return false;
  }
};

INSTANTIATE_TEST_SUITE_P(Screens, LetterboxTest,
                         testing::Values(Size{1280, 720}, Size{2400, 1080}, Size{1024, 768},
                                         Size{1024, 500}));

TEST_P(LetterboxTest, BarsCoverAllButTheDesignArea) {
  const Vec2 begin = root->ConvertToWorldSpace(0, 0), end = root->ConvertToWorldSpace(1280, 720);
  const auto [w, h] = GetParam();
  EXPECT_NEAR(begin.x, w - end.x, 1.5);
  EXPECT_NEAR(begin.y, h - end.y, 1.5);
  // The picture must touch the device's edges in at least one direction. Scaled evenly by 1.5, it
  // would fill 1920 of 2400 pixels and leave 240 on either side.
  EXPECT_TRUE(begin.x < 1 || begin.y < 1);
  for (double x = 2; x < w; x += 4) {
    for (double y = 2; y < h; y += 4) {
      const bool isInside = x > begin.x && x < end.x && y > begin.y && y < end.y;
      ASSERT_EQ(IsOnBar(x, y), !isInside) << x << " " << y;
    }
  }
}

TEST_P(LetterboxTest, TouchesLandWhereThePictureIs) {
  const Hold<Button> button = resMgr().CreateButton("全透明按钮");
  button->SetPosition(1240, 690);
  button->SetSize(40, 30);
  int taps = 0;
  button->On(UiEvent::OnLButtonUp, [&] { ++taps; });
  root->AddChild(button);
  // Tap() takes device pixels, so places in design units are converted first.
  const Vec2 on = root->ConvertToWorldSpace(1255, 700),
             beside = root->ConvertToWorldSpace(1215, 690);
  Tap(on.x, on.y);
  EXPECT_EQ(taps, 1);
  Tap(beside.x, beside.y);
  EXPECT_EQ(taps, 1);
}

}  // namespace
