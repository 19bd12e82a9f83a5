#include "base/envConst.h"
#include "base/extension/snapshot.h"
#include "record/rpcFixture.h"

namespace {

Table Role(int Uid, const char* name) { return {{"Uid", Uid}, {"Name", name}, {"Level", 12}}; }
bool IsAtLogin() {
  return uiMgr().GetCurUiName() == "LoginEnterView"_n && !sceneMgr().GetCurScene();
}

class RpcLoginTest : public RpcTest {
 protected:
  void SayNewRole(int type = 9001, int Fans = 0) {
    Say("c_login_account_info", {type, 1, "anna", 55, Fans, 0});
  }
};
using RpcChannelLoginTest = ChannelTest;

TEST_F(RpcLoginTest, AnAcceptedClientEntersItsAccountAndThenItsFirstRole) {
  loginData().Account = "ANNA";
  loginData().Password = "secret";
  Connect();
  Say("c_login_version", {1, ""});
  EXPECT_THAT(Sent(), ElementsAre("s_login_account_enter ANNA secret 0"));
  EXPECT_EQ(global().LoginAccount, "ANNA");
  EXPECT_EQ(global().CurSvrHostId, 0);

  UserMgr().AddUserData(Role(3, "stale"));
  Say("c_login_all_player_info", {List({Role(kHero, "anna"), Role(8, "second")})});
  EXPECT_EQ(UserMgr().GetUserData().Count(), 1u);
  Say("c_login_account_info", {9001, 1, "anna", 99, 0, 4});
  EXPECT_THAT(Sent(), ElementsAre("s_login_player_enter 7"));
  EXPECT_EQ(UserMgr().GetHeroName(), "anna");
  EXPECT_EQ(global().LoginAccount, "anna");
  EXPECT_EQ(table::load("login_data.txt")["Account"], "anna");

  EXPECT_EQ(global().BlockWaitting, BLOCKWAIT_ING);
  Enter(kCity);
  EXPECT_EQ(global().BlockWaitting, BLOCKWAIT_OK);
}

TEST_F(RpcLoginTest, AnAnswerWithoutAnAccountKeepsTheTypedOne) {
  Connect();
  Say("c_login_all_player_info", {List({Role(kHero, "anna")})});
  Say("c_login_account_info", {9001, 1, "", kHero, 0, 4});
  EXPECT_EQ(table::load("login_data.txt")["Account"], "guest");
}

TEST_F(RpcLoginTest, AnAccountWithoutItsRoleIsReportedAndClosed) {
  Connect();
  Say("c_login_all_player_info", {Table()});
  Say("c_login_account_info", {9001, 1, "anna", kHero, 0, 4});
  EXPECT_EQ(std::exchange(errors, {}).size(), 1u);
  EXPECT_TRUE(Shows("登陆异常"));
  EXPECT_THAT(Sent(), Not(Contains(testing::StartsWith("s_login_player_enter"))));
}

TEST_F(RpcLoginTest, ARefusedVersionClosesAndAsksForARestart) {
  Connect();
  Say("c_login_version", {0, "too old"});
  Seconds(5);
  EXPECT_THAT(log, Contains("too old"));
  EXPECT_TRUE(Shows("请重启游戏"));
  EXPECT_FALSE(networkMgr().IsConnected());
  EXPECT_EQ(attempts, 1);
}

TEST_F(RpcLoginTest, LoginErrorsShowTheirTextAndSomeRememberTheAccount) {
  const struct {
    int number;
    const char *text, *shown;
    bool isRemembered;
  } cases[] = {
      {3, "wrong password", "wrong password", false},
      {7, "banned", "banned", true},
      {20, "1003,1002", "只能进入[二区]", true},
      {20, "1002, 1001", "只能进入[二区][一区]", true},
      {20, "quit(),1e99,,1001", "只能进入[一区]", true},
  };
  for (const auto& one : cases) {
    client.host.files.Remove("login_data.txt");
    Connect();
    Say("c_login_version", {1, ""});
    Say("c_login_error", {one.number, one.text});
    EXPECT_THAT(Texts(), Contains(HasSubstr(one.shown)));
    EXPECT_EQ(client.host.files.Exists("login_data.txt"), one.isRemembered) << one.text;
    EXPECT_NE(global().BlockWaitting, BLOCKWAIT_ING);
    Tap("确定");
  }
}

TEST_F(RpcLoginTest, ANewAccountIsRememberedOnceItIsAccepted) {
  Connect();
  Say("c_login_account_add", {0, ""});
  EXPECT_FALSE(client.host.files.Exists("login_data.txt"));
  Say("c_login_account_add", {1, ""});
  EXPECT_TRUE(client.host.files.Exists("login_data.txt"));
}

TEST_F(RpcLoginTest, TheCheckStringAndTheLastRoleAreKept) {
  Connect();
  Say("c_login_checkstr", {"proof"});
  Say("c_login_last_player_info", {Role(8, "last")});
  EXPECT_EQ(loginData().CheckStr, "proof");
  EXPECT_EQ(UserMgr().GetLastUserData()["Name"], "last");
}

TEST_F(RpcLoginTest, ThePlayerMayLeaveTheQueueWhileTheAccountWaits) {
  Connect();
  Say("c_login_version", {1, ""});
  Say("c_login_wait", {"12 before you"});
  for (int probe = 0; probe < 4; ++probe) {
    Seconds(5);
    Say("c_receive_ping_time", {0, 0});
  }
  EXPECT_TRUE(Shows("12 before you"));
  Tap("取消");
  Frames();
  EXPECT_FALSE(Shows("12 before you"));
  EXPECT_FALSE(networkMgr().IsConnected());
  EXPECT_TRUE(IsAtLogin());
}

TEST_F(RpcLoginTest, TheQueuesAlertGoesWhenTheAccountComes) {
  Connect();
  Say("c_login_version", {1, ""});
  Say("c_login_wait", {"12 before you"});
  Say("c_login_all_player_info", {List({Role(kHero, "anna")})});
  Say("c_login_account_info", {9001, 1, "anna", kHero, 0, 4});
  EXPECT_FALSE(Shows("12 before you"));
  EXPECT_THAT(Sent(), Contains("s_login_player_enter 7"));
}

// ---- Ways out

TEST_F(RpcLoginTest, ACloseWaitsForThePlayerAndNeverReconnects) {
  Play(kCity);
  networkMgr().SendPto("s_leave_mini_city", {"c_leave_mini_city"});
  Say("c_close_connection", {"kicked"});
  Seconds(20);
  EXPECT_TRUE(Shows("kicked"));
  EXPECT_TRUE(sceneMgr().IsMainScene());
  EXPECT_EQ(attempts, 1);
  Tap("确定");
  EXPECT_TRUE(IsAtLogin());
  EXPECT_FALSE(UserMgr().HEROUID);
}

TEST_F(RpcLoginTest, LoggingOutGoesBackAtOnce) {
  Play(kCity);
  Say("c_close_connection", {"已注销"});
  EXPECT_TRUE(IsAtLogin());
  EXPECT_FALSE(Shows("已注销"));
  EXPECT_FALSE(UserMgr().Hero());
}

TEST_F(RpcLoginTest, WhatWasHeldBackBehindACloseIsDropped) {
  LogIn();
  server.Send("c_enter_place", {1, 500, 500, kCity, 0});
  server.Send("c_close_connection", {"kicked"});
  Say("c_enter_place", {2, 500, 500, kStage, 0});
  FinishLoading();
  EXPECT_TRUE(Shows("kicked"));
  Tap("确定");
  EXPECT_TRUE(IsAtLogin());
}

TEST_F(RpcLoginTest, WithoutAPromptTheReasonShowsOnTheLoginView) {
  LogIn();
  sceneMgr().ShowMainScene({kCity, 500, 500});
  for_maker().Call("c_close_connection", {"kicked"});
  Seconds(1);
  EXPECT_TRUE(IsAtLogin());
  EXPECT_TRUE(Shows("kicked"));
}

TEST_F(RpcLoginTest, AReconnectIsAcceptedOrNeedsThePasswordAgain) {
  Play(kCity);
  networkMgr().AddEvent(NetworkMgr::NETEVENT_CONNECTED, "test", [] { Note("connected"); });
  Say("c_reconnect_flag", {0});
  Say("c_login_needverify", {1});
  EXPECT_THAT(Noted(), IsEmpty());
  Say("c_reconnect_flag", {1});
  EXPECT_THAT(Noted(), ElementsAre("connected"));
  Say("c_login_needverify", {0});
  EXPECT_TRUE(Shows("重连超时"));
}

// ---- A new role

TEST_F(RpcLoginTest, ANewRolePlaysItsPrologueAfterTheVideoAndThenTakesItsPlace) {
  Connect();
  client.host.files.Write("stage_snapshot_1.jpg", "seen by an earlier role");
  SayNewRole();
  EXPECT_FALSE(snapshot().GetStageSnapshotFile(1));
  EXPECT_THAT(Asked("playVideo"), ElementsAre(HasSubstr("cg01.mp4")));
  EXPECT_EQ(UserMgr().TMPHEROUID, 55);
  Seconds(1);
  client.host.Inject(input::TouchDown{0, 5, 5});  // ends it
  Frames(5);
  FinishLoading();
  ASSERT_TRUE(UserMgr().Hero());
  EXPECT_TRUE(UserMgr().Hero()->GetTempType());
  EXPECT_EQ(Cur3DScene()->GetId(), kStage);

  UserMgr().DispatchEvent("Event_WelcomVideoStop");
  EXPECT_FALSE(loading().IsLoading()) << "a later video starts nothing";

  Say("c_login_player_info", {55, "anna", 1, 1001, "一区", 0});
  EXPECT_EQ(UserMgr().HEROUID, 55);
  EXPECT_EQ(UserMgr().GetUserData().Count(), 0u);
}

TEST_F(RpcLoginTest, TheFansViewComesBeforeTheVideo) {
  struct FansView : clsComp2D {
    void OnShow(const Args& params) override { goOn = params[0]; }
    Value goOn;
  };
  Connect();
  uiMgr().Offer<FansView>("FansCollectView");
  SayNewRole(9001, -1);
  EXPECT_THAT(Asked("playVideo"), IsEmpty());
  dynamic_cast<FansView&>(*uiMgr().GetCurUi()).goOn.Call({});
  EXPECT_EQ(Asked("playVideo").size(), 1u);
}

TEST_F(RpcLoginTest, AnAlternatePackageSkipsTheVideo) {
  EnvConst().MAJIA = 1;
  Connect();
  SayNewRole(9001, -1);
  EXPECT_THAT(Asked("playVideo"), IsEmpty());
  EXPECT_TRUE(sceneMgr().IsCombatScene());
}

TEST_F(RpcLoginTest, ARoleOfAnUnknownTypeStartsNothing) {
  Connect();
  SayNewRole(1);
  EXPECT_FALSE(UserMgr().TMPHEROUID);
  EXPECT_THAT(Asked("playVideo"), IsEmpty());
  EXPECT_THAT(Sent(), IsEmpty());
}

// ---- With a channel

TEST_F(RpcChannelLoginTest, NoPasswordIsSentAndAHostIdIsKept) {
  Connect();
  Say("c_login_version", {1001, ""});
  EXPECT_THAT(Sent(), ElementsAre("s_login_account_enter guest  0"));
  EXPECT_EQ(global().CurSvrHostId, 1001);
}

TEST_F(RpcChannelLoginTest, AnAccountNeedsWhatTheSdkTellsOfItself) {
  Connect();
  Say("c_login_account_info", {1, 1, "anna", 55, 0, 0});
  EXPECT_THAT(
      log, Contains("c_login_account_info AppId = app, CchId = channel, MdId = , SdkVersion = "));

  client.host.phone.sdkInfo = "";
  client.host.phone.Answer("OnInit", {0, ""});
  Frames();
  Say("c_login_account_info", {1, 1, "bert", 55, 0, 0});
  EXPECT_TRUE(Shows("登陆异常"));
  EXPECT_EQ(loginData().Account, "anna");
}

TEST_F(RpcChannelLoginTest, TheSdkHearsOfTheRoleAndOnceOfItsLogin) {
  Connect();
  Say("c_login_ok");
  EXPECT_FALSE(global().IsFirstLogin) << "there is no hero yet";
  Say("c_login_player_info", {kHero, "anna", 3, 4444, "elsewhere", 500});
  const Table hero{{"Uid", kHero},       {"Name", "anna"},      {"Level", 3}, {"CreateTime", 500},
                   {"LevelUpTime", 600}, {"GuildName", "owls"}, {"Gold", 80}, {"VipLevel", 2}};
  Say("c_hero_create", {hero});
  Say("c_hero_create", {hero});
  EXPECT_THAT(Asked("submitExtendData"),
              ElementsAre(testing::MatchesRegex(".* 7 anna 3 500 -1 .* 0 0 1001 一区 1 .*"),
                          HasSubstr(" 7 anna 3 500 600 owls 80 2 1001 一区 2 ")));
  Say("c_login_ok");
  EXPECT_TRUE(global().IsFirstLogin);
}

}  // namespace
