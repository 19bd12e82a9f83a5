/*
 * Drives the login screen through the game fixture: a test types into the edits, taps by visible
 * text and lets simulated time pass, then checks the chosen server, the lines sent and what is
 * left on the client. The last test runs as an Android phone, which gets its server list over
 * HTTP.
 */
#include "link/loginEnterView.h"

#include "base/callout.h"
#include "base/envConst.h"
#include "link/gameFixture.h"
#include "screen/view/views.h"

namespace {

class LoginViewTest : public GameTest {
 protected:
  template <class T = Node>
  Ref<T> Widget(Name name) {
    return static_cast<clsCompBaseUI&>(*GetObjLoginEnterView()).GetCompsByName<T>(name);
  }
};

TEST_F(LoginViewTest, LogsInAtTheChosenServerWithWhatWasTyped) {
  Widget<Edit>("EditAccount")->Type("2");
  Widget<Edit>("EditPassword")->Type("hush");
  Tap("一区");
  Tap("二区");
  const LoginChoice& choice = client.Get<LoginChoice>();
  // The account field already holds "guest", so typing 2 gives guest2.
  EXPECT_EQ(choice.GetAccount(), "guest2");
  EXPECT_EQ(choice.GetHostId(), 1002);
  EXPECT_EQ(choice.GetServerName(), "二区");

  Tap("进 入 游 戏");
  Seconds(0.3);  // it flashes first
  // The greeting carries only the chosen host. Account and password leave after the server has
  // answered with c_login_version.
  EXPECT_THAT(Sent(), ElementsAre(HasSubstr("|chostid=1002|")));
  Say("c_login_version", {1});
  EXPECT_THAT(Sent(), ElementsAre("s_login_account_enter guest2 hush 0"));
}

TEST_F(LoginViewTest, ThePasswordIsNeitherShownNorKept) {
  const Ref<Edit> password = Widget<Edit>("EditPassword");
  password->Type("密码");
  const double width = password->TextSize().w;
  password->SetMasked(false);
  EXPECT_EQ(password->TextSize().w, 2 * width);  // stars are half as wide

  loginData().Account = "anna";
  loginData().Choose(1002);
  loginData().RememberAccount();
  LoginData next;
  client.Provide<LoginChoice>(loginData());
  next.Servers = loginData().Servers;
  next.Init();
  EXPECT_EQ(next.Account, "anna");
  EXPECT_EQ(next.GetHostId(), 1002);
  EXPECT_THAT(*client.host.files.Read("login_data.txt"), Not(HasSubstr("密码")));
}

TEST_F(LoginViewTest, BackgroundSwaysWithThePhone) {
  // Only the direction is checked, right of 640 and under 360, so the width of the swing may
  // change.
  client.host.phone.Answer("SensorResultCallback", {1, 4, -2, 0, 0});
  Seconds(0.5);
  const Vec2 place = Widget("Background")->GetPosition();
  EXPECT_GT(place.x, 640);
  EXPECT_LT(place.y, 360);
}

TEST_F(LoginViewTest, PromptsAndRequestsWorkBeforeTheFirstScene) {
  EXPECT_TRUE(global().ViewerShared_Prompt);
  ASSERT_TRUE(global().InstBlockWait);
  LogIn();
  Enter(kCity);
  EXPECT_FALSE(GetObjLoginEnterView());
  EXPECT_TRUE(global().InstBlockWait);
}

TEST_F(LoginViewTest, ViewsLeaveNothingBehind) {
  for (const Name key : {"ItemView", "ShopView"}) uiMgr().Offer<clsComp2D>(key);
  const auto openAll = [] {
    ShowItemView();
    ShowLoginEnterView();
    ShowShopView();
    uiMgr().CloseAllUi();
  };
  LogIn();
  Enter(kCity);
  openAll();
  // One round runs before the first count, so that whatever is built once and then kept is already
  // in it. After that, a thousand rounds must add no object and no timer.
  Seconds(2);
  const auto count = [&] {
    return std::vector<std::size_t>{client.host.sweep.Living().size(), callout().AllTimer().size(),
                                    client.host.time.TimerCount()};
  };
  const auto before = count();
  for (int i = 0; i < 1000; ++i) openAll();
  Seconds(1);
  EXPECT_EQ(count(), before);
  EXPECT_FALSE(UserHub().HasSubscriber("ShakingBg"));
}

class PhoneLoginTest : public GameTest {
 protected:
  PhoneLoginTest() : GameTest(Platform::Android) {}
};

TEST_F(PhoneLoginTest, APhoneAsksWhichServersThereAre) {
  client.host.http.Serve("list", [](const std::string&) {
    return R"({"data": [{"HostId": 7, "Name": "三区", "Address": "three", "Port": 3}]})";
  });
  // Has to be set before ReturnToLogin, which opens the login anew and so asks for the list. The
  // host name "list" leads to the answer served above.
  EnvConst().SERVER_LIST_URL = "http://list/servers";
  ReturnToLogin();
  Seconds(0.5);
  EXPECT_EQ(loginData().GetServerName(), "三区");
  EXPECT_TRUE(Shows("三区"));
}

}  // namespace
