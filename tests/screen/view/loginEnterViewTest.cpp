/*
 * Checks the view from which the player enters the game. The fixture opens it before each test,
 * and the tests then tap, type or feed in a sensor reading and look at the scene, the stored
 * choice or the view itself.
 */
#include "screen/view/loginEnterView.h"

#include "screen/view/viewFixture.h"

namespace {

class LoginViewTest : public ViewsTest {
 protected:
  LoginViewTest() {
    OfferViews();
    uiMgr().ShowLoginEnterView();
  }
  Ref<clsCompBaseUI> View() {
    return static_cast<clsCompBaseUI*>(uiMgr().GetObjLoginEnterView().Get());
  }
};

TEST_F(LoginViewTest, EntersTheCityInLocalPlay) {
  Frames(2);
  Tap(640, 552);
  Frames(2);
  EXPECT_TRUE(sceneMgr().IsMainScene());
  // The view must be gone once the city is there.
  EXPECT_FALSE(uiMgr().GetObjLoginEnterView());
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(LoginViewTest, TellsTheServicesWhoPlaysAndWhere) {
  View()->GetCompsByName<Edit>("EditAccount")->Type("anna");
  const LoginChoice& choice = client.Get<LoginChoice>();
  EXPECT_EQ(choice.GetAccount(), "anna");
  EXPECT_EQ(choice.GetHostId(), 0);
  EXPECT_EQ(choice.GetServerName(), "本地体验");
}

TEST_F(LoginViewTest, BackgroundSwaysWithThePhone) {
  client.host.phone.Answer("SensorResultCallback", {1, 4, -2, 0, 0});
  Seconds(0.5);
  const Vec2 place = View()->GetCompsByName("Background")->GetPosition();
  // 640, 360 is the middle of the design screen, so the picture has moved right and up.
  EXPECT_GT(place.x, 640);
  EXPECT_LT(place.y, 360);
}

TEST_F(LoginViewTest, PromptsAndRequestsWorkBeforeTheFirstScene) {
  EXPECT_TRUE(global().ViewerShared_Prompt);
  ASSERT_TRUE(global().InstBlockWait);
  // A new scene must not take the overlay away.
  Show("MainScene", 1);
  EXPECT_TRUE(global().InstBlockWait);
}

}  // namespace
