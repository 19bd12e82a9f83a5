/*
 * Connects the phone's SDK with the game. The constructor registers handlers for the phone's
 * answers; they update the login state kept here, ask the phone for the next step or pass the news
 * on as events of UserHub. A successful OnInit asks for the login, and OnLogin then keeps the
 * token and reports the step. A logout that arrives in the background is only noted in a flag,
 * while one in the foreground clears the state and closes the connection.
 */
#include "base/extension/sdk.h"

#include <vector>

#include "base/client.h"
#include "base/debugPrint.h"
#include "base/envConst.h"
#include "base/extension/webApi.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/since.h"
#include "base/userHub.h"
#include "core/text.h"

namespace {

constexpr std::string_view HUAWEI_CCHID = "111";  // its channel id
constexpr double kStepTimeOut = 5;
constexpr int kClickInterval = 2;  // seconds between two presses of the back key

}  // namespace

clsSdkTools& extension_sdktools() { return Client::Current().Get<clsSdkTools>(); }

clsSdkTools::clsSdkTools() {
  // Only the first value is logged, the code of the result: others may hold tokens.
  const auto on = [](Name answer, Closure<void(const Args&)> take) {
    // Copies the name and the handler, since both are called long after this constructor has
    // returned. The handlers below hold a bare this, so the phone must not call them once this
    // object is gone.
    host().phone.On(answer, [=](const Args& args) {
      XDEBUG("sdk"_n, answer, args[0]);
      take(args);
    });
  };
  on("OnInit", [this](const Args& args) { OnInit(args[0].Int(), args[1].Text()); });
  on("OnLogin", [this](const Args& args) { OnLogin(args[0].Int(), args[1].Text()); });
  on("OnLogout", [this](const Args&) { OnLogout(); });
  on("OnPay", [this](const Args& args) { OnPay(args[0].Int()); });
  on("OnCharge", [](const Args&) { UserHub().DispatchEvent("c_logistics_info"); });
  on("OnSubmitExtendData", [](const Args&) {});
  on("OnBackPress", [this](const Args&) { OnBackPress(); });
  on("OnBatteryChange",
     [](const Args& args) { UserHub().DispatchEvent("BATTERY_STATUS_UPDATE", {args[0]}); });
}

void clsSdkTools::OnReload() {
  // Takes an explicit false to turn the SDK off: 0 counts as true here, as for the other switches.
  const Value& need = EnvConst().NEED_SDK;
  _NEED_SDK = need.IsNothing() || need;  // the game expects an SDK unless it is told otherwise
  Sdk_First_Init = true;
  Sdk_Init_HasReturned = false;
  Sdk_Logout_InBackground = false;
  __HasEnterBackground = false;
  m_LastClickTime = -1;
}

bool clsSdkTools::NeedSdk() const {
  return host().app.GetPlatform() != Platform::Desktop && _NEED_SDK;
}

const std::string& clsSdkTools::GetSdkInfo() {
  // The phone's text is taken only while none is stored; OnInit replaces it with what the answer
  // brought.
  if (m_SdkInfo.empty()) m_SdkInfo = host().phone.sdkInfo;
  return m_SdkInfo;
}

std::optional<std::string> clsSdkTools::GetAndroidLaunchParams() const {
  return host().files.Read("launchparams.txt");
}

// Marks the channel if it is this one. Its last field tells whether the SDK works.
bool clsSdkTools::ParseAndCheckHuaweiSdk() {
  const std::vector<std::string> fields = text::split(GetSdkInfo(), ";");
  if (fields.empty()) return false;
  // The channel id is the second field: "x;111;ok" sets the mark and returns true, "x;111;error"
  // sets it and returns false. The mark is not taken back when a later text names another channel.
  if (fields.size() > 1 && fields[1] == HUAWEI_CCHID) m_IsHuaweiSdk = true;
  return fields.back() != "error";
}

bool clsSdkTools::CheckSdkInit() {
  // Must come before m_IsHuaweiSdk is read, because the parse sets it. For other channels the
  // result is ignored and the whole text is judged instead.
  const bool works = ParseAndCheckHuaweiSdk();
  return m_IsHuaweiSdk ? works : !GetSdkInfo().empty() && GetSdkInfo() != "error";
}

void clsSdkTools::ResetDataWhenLogout() {
  Sdk_Logout_InBackground = false;
  m_Token.clear();
  ResetEnterBackgroundFlags();
}

void clsSdkTools::DoStep(int stepId) {
  host().app.Guard([&] { vorn_extools::GMSReqLoginStep({}, {}, kStepTimeOut, stepId); });
}

void clsSdkTools::OnInit(int resultCode, std::string_view sdkInfo) {
  m_SdkInfo = sdkInfo;
  // Parses the text just stored, so the assignment above has to come first.
  const bool works = ParseAndCheckHuaweiSdk();
  // Leaves the word that CheckSdkInit looks for. The marked channel keeps its text, as its last
  // field already carries the result.
  if (resultCode == -1 && !m_IsHuaweiSdk) m_SdkInfo = "error";
  Sdk_Init_HasReturned = true;
  Sdk_First_Init = false;
  // Code 1 is not enough for the marked channel, whose last field must agree.
  if (resultCode == 1 && NeedSdk() && (!m_IsHuaweiSdk || works)) host().phone.Ask("gameLogin");
}

void clsSdkTools::OnLogin(int resultCode, std::string_view token) {
  const bool loggedIn = resultCode == 1;
  // Any code but 1 also drops a token from an earlier login.
  m_Token = loggedIn ? token : "";
  Sdk_Logout_InBackground = false;
  if (loggedIn) DoStep(GameStepCollector::FinishSDKLogin);
}

void clsSdkTools::OnLogout() {
  if (__HasEnterBackground) {
    Sdk_Logout_InBackground = true;  // the return to the foreground goes on from here
    // Token and connection stay untouched until then.
    return;
  }
  ResetDataWhenLogout();
  for_maker().Call("c_close_connection", {"已注销"});
}

void clsSdkTools::OnPay(int resultCode) {
  // The code -1 is singled out: recharge_status goes out for it alone, and c_logistics_info
  // carries whether it came. The wait view is told to close whatever the result.
  if (resultCode == -1) UserHub().DispatchEvent("recharge_status", {true});
  UserHub().DispatchEvent("c_logistics_info", {resultCode == -1});
  UserHub().DispatchEvent("CloseRechargeWaitView", {true});
}

void clsSdkTools::OnBackPress() {
  const bool tooSoon = WallSince(m_LastClickTime) < kClickInterval;
  // Stored after the comparison, and for refused presses too, so each press starts the interval
  // anew. With presses at 10, 11, 12 and 14 seconds, those at 11 and 12 are too soon and the one
  // at 14 goes through.
  m_LastClickTime = host().time.Wall();
  if (tooSoon) {
    UserHub().DispatchEvent("ShowMessage", {"小手指操作太频繁了，休息一下吧！", 1});
  } else if (!__HasEnterBackground) {
    host().phone.Ask("gameExit");
  }
}

void clsSdkTools::ShowIOSReviewWhenConditionsMeet(const Value& condition) {
  if (host().app.GetPlatform() != Platform::Ios) return;
  // The occasion comes either as this name or as the number 2; anything else is passed over.
  if (condition != "时光秘境" && condition != 2) return;
  const Value ids = setting().Get("setting/operator_cfg")["StoreId"];
  // The store id depends on the package, so MAJIA picks it from the list.
  host().phone.Ask("storeReview", {ids[EnvConst().MAJIA.Int()]});
}
