/*
 * Checks how the game and the phone's SDK talk to each other: start, login, logout, the back key,
 * role data and payment. Answers from the phone are fed in with Answer, and their effects are read
 * from the SDK object's state, from met and from the log. In the other direction, calls on the SDK
 * object must leave requests at the phone and, for role data and payment, a line in a file. State
 * carries over from one answer to the next within a test.
 */
#include "base/extension/sdk.h"

#include "core/text.h"
#include "serviceTest.h"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::Optional;

namespace {

class SdkTest : public ServiceTest {
 protected:
  explicit SdkTest(Platform platform = Platform::Android) : ServiceTest(platform) {
    // The clock is fixed because order numbers contain the time and the back key is judged by it.
    client.host.time.SetWall(kNow);
    // Switches the SDK on whatever the environment says, so that requests are made at all.
    sdk._NEED_SDK = true;
    for_maker().Install("c_close_connection",
                        [this](const Args& args) { met.push_back("closed " + args[0].ToText()); });
  }

  static constexpr std::int64_t kNow = 1750000000;
  clsSdkTools& sdk = client.Add<clsSdkTools>();
};

class IosSdkTest : public SdkTest {
 protected:
  IosSdkTest() : SdkTest(Platform::Ios) {}
};

class DesktopSdkTest : public SdkTest {
 protected:
  DesktopSdkTest() : SdkTest(Platform::Desktop) {}
};

TEST_F(DesktopSdkTest, NeedsNoSdk) { EXPECT_FALSE(sdk.NeedSdk()); }

TEST_F(SdkTest, InitTellsWhetherTheSdkWorks) {
  // The second field of the info picks the rule. With 111 there, the fifth field decides whether
  // the SDK works: ok holds even with code -1, error fails even with code 1. Otherwise code -1
  // fails and replaces the info by error, while the word error inside the info is ignored. Login
  // is asked for on code 1, unless the fifth field has already reported the failure.
  const struct {
    int code;
    const char* info;
    bool works;
    bool login;
    const char* kept;
  } cases[] = {
      {1, "7;12;3;1.0", true, true, "7;12;3;1.0"},
      {1, "7;12;3;error", true, true, "7;12;3;error"},
      {-1, "7;12;3;1.0", false, false, "error"},
      {0, "7;12;3;1.0", true, false, "7;12;3;1.0"},
      {1, "", false, true, ""},
      {1, "7;;111;error", true, true, "7;;111;error"},  // no channel, sub-channel 111
      {1, "7;111;3;1.0;ok", true, true, "7;111;3;1.0;ok"},
      {1, "7;111;3;1.0;error", false, false, "7;111;3;1.0;error"},
      {-1, "7;111;3;1.0;ok", true, false, "7;111;3;1.0;ok"},
  };
  // One SDK object goes through all rows, so each answer must replace what the row before left
  // behind.
  for (const auto& row : cases) {
    SCOPED_TRACE(row.info);
    Answer("OnInit", {row.code, row.info});
    EXPECT_EQ(sdk.CheckSdkInit(), row.works);
    EXPECT_EQ(Asked(), row.login ? std::vector<std::string>{"gameLogin"} : decltype(Asked())());
    EXPECT_EQ(sdk.GetSdkInfo(), row.kept);
    EXPECT_TRUE(sdk.Sdk_Init_HasReturned);
    EXPECT_FALSE(sdk.Sdk_First_Init);
  }
  EXPECT_TRUE(sdk.IsHuaweiSdk());
}

TEST_F(SdkTest, InfoComesFromThePhoneUntilTheSdkAnswers) {
  EXPECT_FALSE(sdk.CheckSdkInit());
  // No OnInit has come, so the info is read from the phone, and its last field keeps the SDK from
  // counting as started.
  client.host.phone.sdkInfo = "7;111;3;1.0;error";
  EXPECT_FALSE(sdk.CheckSdkInit());
  EXPECT_TRUE(sdk.IsHuaweiSdk());
}

TEST_F(SdkTest, OnlyASuccessfulLoginGivesAToken) {
  Answer("OnLogin", {1, "t0ken", "user"});
  EXPECT_EQ(sdk.GetToken(), "t0ken");
  EXPECT_TRUE(sdk.CheckSdkLogin());
  Answer("OnLogin", {0, "0ther", "user"});
  EXPECT_FALSE(sdk.CheckSdkLogin());
  // Tokens must stay out of the log, whether the login succeeded or failed.
  EXPECT_THAT(log, Not(Contains(testing::AnyOf(HasSubstr("t0ken"), HasSubstr("0ther")))));
}

TEST_F(SdkTest, LogoutInTheBackgroundWaitsForTheReturn) {
  Answer("OnLogin", {1, "t0ken"});
  sdk.__HasEnterBackground = true;
  Answer("OnLogout", {1});
  EXPECT_TRUE(sdk.Sdk_Logout_InBackground);
  // The logout is only noted: the player still counts as logged in and the connection stays open.
  EXPECT_TRUE(sdk.CheckSdkLogin());
  EXPECT_THAT(met, IsEmpty());

  sdk.ResetDataWhenLogout();
  EXPECT_FALSE(sdk.__HasEnterBackground);
  EXPECT_FALSE(sdk.Sdk_Logout_InBackground);
  // With both flags reset the same answer now takes effect at once and closes the connection with
  // its message.
  Answer("OnLogout", {1});
  EXPECT_FALSE(sdk.CheckSdkLogin());
  EXPECT_THAT(met, ElementsAre("closed 已注销"));
}

TEST_F(SdkTest, HandOverKeepsWhatTheSdkKnows) {
  Answer("OnInit", {1, "7;111;3;1.0;ok"});
  Answer("OnLogin", {1, "t0ken"});
  sdk.OnReload();
  EXPECT_EQ(sdk.GetSdkInfo(), "7;111;3;1.0;ok");
  EXPECT_TRUE(sdk.CheckSdkLogin());
  EXPECT_TRUE(sdk.IsHuaweiSdk());
  // The info and the login survive the reload, but this flag, which OnInit had cleared, is set
  // again.
  EXPECT_TRUE(sdk.Sdk_First_Init);
  EXPECT_TRUE(sdk.NeedSdk());  // unless the environment says otherwise
  EnvConst().Apply("NEED_SDK = false");
  sdk.OnReload();
  EXPECT_FALSE(sdk.NeedSdk());
}

TEST_F(SdkTest, BackKeyPressedTooFastOpensNoDialog) {
  Listen({"ShowMessage"});
  // The first press has none before it and goes through to the phone. Those at 1 and 2 seconds
  // only bring up a message, the one at 4 goes through again, and the one made in the background
  // at 6 does neither.
  const struct {
    int second;
    bool background;
    bool exits;
    bool prompts;
  } presses[] = {{0, false, true, false}, {1, false, false, true}, {2, false, false, true},
                 {4, false, true, false}, {6, true, false, false}, {8, false, true, false}};
  for (const auto& press : presses) {
    SCOPED_TRACE(press.second);
    met.clear();
    client.host.time.SetWall(kNow + press.second);
    sdk.__HasEnterBackground = press.background;
    Answer("OnBackPress");
    EXPECT_EQ(Asked().size(), press.exits ? 1u : 0u);
    EXPECT_EQ(met.size(), press.prompts ? 1u : 0u);
  }
}

TEST_F(SdkTest, PayResultsReachTheGame) {
  Listen({"recharge_status", "c_logistics_info", "CloseRechargeWaitView", "BATTERY_STATUS_UPDATE"});
  Answer("OnPay", {-1});
  // Code -1 raises recharge_status as well; the successful payment below does not. Both end the
  // waiting view.
  EXPECT_THAT(met, ElementsAre("recharge_status true", "c_logistics_info true",
                               "CloseRechargeWaitView true"));
  met.clear();
  Answer("OnPay", {1});
  Answer("OnCharge", {1});
  Answer("OnBatteryChange", {80});
  EXPECT_THAT(met, ElementsAre("c_logistics_info false", "CloseRechargeWaitView true",
                               "c_logistics_info", "BATTERY_STATUS_UPDATE 80"));
}

TEST_F(SdkTest, RoleDataGoToTheSdkAndItsFile) {
  clsSdkTools::RoleData role{.Uid = 70001,
                             .Name = "安\t娜\n",
                             .Level = 12,
                             .CreateTime = 1700000000,
                             .LevelUpTime = 1700000100,
                             .Balance = 350,
                             .ServerName = "晨曦",
                             .HostId = 1007};
  // Tabs separate the fields and the data is one line, so the tab and line break in the name turn
  // into spaces. On creation the level-up time is sent as -1 although the role has one, and the
  // empty guild and extra become 无.
  sdk.SubmitExtendData(clsSdkTools::SDK_ROLE_INFO_CREATE, role);
  EXPECT_THAT(
      client.host.files.Read("extendData.txt"),
      Optional(std::string("70001\t安 娜 \t12\t1700000000\t-1\t无\t350\t0\t1007\t晨曦\t1\t无")));
  role.Extra = "旧名";
  role.GuildName = "星";
  // A rename sends the real level-up time, and the file is written anew, not appended to.
  sdk.SubmitExtendData(clsSdkTools::SDK_ROLE_INFO_RENAME, role);
  EXPECT_THAT(client.host.files.Read("extendData.txt"),
              Optional(std::string(
                  "70001\t安 娜 \t12\t1700000000\t1700000100\t星\t350\t0\t1007\t晨曦\t4\t旧名")));
  EXPECT_EQ(Asked().size(), 2u);
}

TEST_F(SdkTest, PaymentNeedsAllItsData) {
  const clsSdkTools::PayItem whole{.OrderNumber = "N1", .Cost = 6, .Name = "钻石", .ItemId = 8};
  sdk.Pay(whole);  // without a hero
  AddHero();
  for (int missing = 0; missing < 4; ++missing) {
    clsSdkTools::PayItem item = whole;
    if (missing == 0) item.OrderNumber.clear();
    if (missing == 1) item.Cost = 0;
    if (missing == 2) item.Name.clear();
    if (missing == 3) item.ItemId = 0;
    sdk.Pay(item);
  }
  EXPECT_THAT(Asked(), IsEmpty());
  // One refusal for the missing hero and four for the items that each lack a field; none of them
  // may leave a file.
  EXPECT_EQ(std::ranges::count(log, "提交支付数据有误???"), 5);
  EXPECT_FALSE(client.host.files.Exists("payinfo.txt"));

  sdk.Pay(whole);
  const std::string line =
      "70001 安娜 12 1700000000  350 0 1007 晨曦 钻石 6 N1 "
      "orderId=N1#itemId=8#pf_id=61";
  EXPECT_THAT(Asked(), ElementsAre("pay " + line));
  std::string file = client.host.files.Read("payinfo.txt").value_or("");
  // The file separates its fields with tabs and the request is joined with spaces, so this makes
  // the two comparable. The double space in the line is the hero's empty guild name.
  std::ranges::replace(file, '\t', ' ');
  EXPECT_EQ(file, line);
}

TEST_F(SdkTest, ChargeMakesItsOwnOrderNumber) {
  AddHero();
  sdk.Charge({.Cost = 6, .Name = "钻石"});
  // The number is the MD5 of time, host, server, hero id and hero name joined without separators,
  // so the fixed clock makes it predictable.
  const std::string order = Files::Md5("17500000001007晨曦70001安娜");
  EXPECT_THAT(Asked(), ElementsAre("pay 70001 安娜 12 1700000000  350 0 1007 晨曦 钻石 6 " + order +
                                   " pay extra data"));
  EXPECT_THAT(client.host.files.Read("payinfo.txt"),
              Optional(HasSubstr("\t" + order + "\textra data")));
  sdk._NEED_SDK = false;
  sdk.Charge({.Cost = 6, .Name = "钻石"});
  EXPECT_THAT(Asked(), IsEmpty());
}

TEST_F(IosSdkTest, TwoMomentsAskForAReview) {
  EnvConst().Apply("MAJIA = 2");
  // The kind of value matters: the text "2" is refused, while the number 2 below is accepted.
  for (const Value& condition : {Value(), Value(1), Value("2"), Value("竞技场")}) {
    sdk.ShowIOSReviewWhenConditionsMeet(condition);
  }
  EXPECT_THAT(Asked(), IsEmpty());
  sdk.ShowIOSReviewWhenConditionsMeet(2);
  sdk.ShowIOSReviewWhenConditionsMeet("时光秘境");
  EXPECT_THAT(Asked(), ElementsAre("storeReview store-id-2", "storeReview store-id-2"));
}

}  // namespace
