/*
 * Checks the queue that shows pop-ups one at a time. A step runs when its turn comes and holds the
 * queue until EndPopupView() is called.
 */
#include "screen/view/popupMgr.h"

#include "screen/view/viewFixture.h"

namespace {

class PopupTest : public ViewsTest {
 protected:
  PopupMgr::Step Step(const char* name) {
    // Keeps the pointer, not a copy of the text, so the name has to outlive the step, as a literal
    // does.
    return [=, this] { shown += name; };
  }
  std::string shown;
};

TEST_F(PopupTest, OneFrameAfterTheOther) {
  Show("MainScene", 1);
  popupMgr().AddPopup(Step("b"));
  popupMgr().AddPopup([] { popupMgr().EndPopupView(); });  // has nothing to show
  popupMgr().AddPopup([] { Fail("no layout"); });
  popupMgr().AddPopup(Step("c"));
  popupMgr().AddFirstPopup(Step("a"));
  Frames(3);
  EXPECT_EQ(shown, "a");
  // Makes room for "b". After it, the step that ends itself and the one that fails must not hold
  // up "c".
  popupMgr().EndPopupView();
  Frames(3);
  EXPECT_EQ(shown, "ab");
  popupMgr().EndPopupView();
  Frames(3);
  EXPECT_EQ(shown, "abc");

  popupMgr().AddPopup(Step("d"));
  ClearClientData();
  EXPECT_FALSE(popupMgr().ExsitPopup());
  Frames(3);
  EXPECT_EQ(shown, "abc");
}

TEST_F(PopupTest, BattlesAndLoadingScreensAreNotDisturbed) {
  popupMgr().AddPopup(Step("a"));
  Frames(3);
  Show("CombatScene", 2);
  popupMgr().PopupView();
  Frames(3);
  EXPECT_EQ(shown, "");
  global().ProtocolCallBackWaitting = true;
  Show("MainScene", 1);
  Frames(3);
  EXPECT_EQ(shown, "");
  global().ProtocolCallBackWaitting = false;
  Frames(3);
  EXPECT_EQ(shown, "a");
}

}  // namespace
