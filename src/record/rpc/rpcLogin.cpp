// The way in, from the answer to the greeting to the role that enters, and every way out.

#include "base/envConst.h"
#include "base/extension/snapshot.h"
#include "base/global.h"
#include "core/text.h"
#include "link/loginData.h"
#include "link/loginEnterView.h"
#include "link/networkMgr.h"
#include "record/messageMgr.h"
#include "record/objdata.h"
#include "record/rpc/rpc.h"
#include "record/userMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/comp2DPromptMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"

namespace {

// Handles the server's login messages, from the version reply to the entering role. An accepted
// version sends the account, whose roles then fill UserMgr; the account info next starts either
// the prologue or the entry with an existing role. Roles must therefore have arrived before
// EnterWithRole looks for one. The refusals and failures handled here lead to c_close_connection,
// which drops the link and goes back to the login view. Account, host and hero are shared through
// global(), loginData() and UserMgr.
constexpr const char* kLoggedOut = "已注销";

// Serves both as a message handler and as the common exit of this code. The link, the request
// queue and the waiting callbacks are cleared before anything is shown, so nothing pending can run
// once the login view is back.
void c_close_connection(const std::string& Msg) {
  Global& state = global();
  host().app.Log(Msg);
  networkMgr().Close();
  state.DoTestBlock = state.TestBlock = false;
  networkMgr().ResetPtoQueue();
  state.ProtocolCallBackWaittingList.clear();  // a scene switch among them would take the alert

  const auto goBack = [] {
    ReturnToLogin();
    host().app.Log("----- close connection");
  };
  // The cancel button of c_login_wait passes this very text. The player asked to leave, so no
  // alert follows.
  if (Msg == kLoggedOut) return goBack();
  // The return to login waits here until the player has answered the alert.
  if (state.ViewerShared_Prompt) return networkMgr().TellEnded(Msg, {.CallBack = goBack});
  // Between two scenes there is nothing to show it on but the login view.
  goBack();
  // Read again, because going back may have set a prompt that was null above.
  if (state.ViewerShared_Prompt) state.ViewerShared_Prompt->AddAlertMsg(Msg);
}

// Result is a status and a host id in one. Below 1 it refuses; 1 to 1000 accepts and leaves the
// host as it was; from 1001 on it is also stored as the current host, so 1002 accepts and sets
// host 1002.
void c_login_version(int Result, const std::string& Msg) {
  constexpr int kLeastHostId = 1001, kOutdated = 24;
  if (Result < 1) {
    c_close_connection(Msg);
    return MessageMgr().AddMessageById(kOutdated);
  }
  // With a channel, the token of the greeting stands for the password.
  const LoginData& login = loginData();
  networkMgr().SendPto("s_login_account_enter", {"c_login_all_player_info", "c_login_error"}, {},
                       {login.Account, extension_sdktools().NeedSdk() ? "" : login.Password, 0});
  global().LoginAccount = login.Account;
  if (Result >= kLeastHostId) global().CurSvrHostId = Result;
  networkMgr().RemoveBlock();
}

// Only 0 ends the connection; other results leave it as it is.
void c_login_needverify(int Result) {
  if (Result == 0) c_close_connection("重连超时，需求重新验证密码,#r请重新登录");
}

void c_reconnect_flag(int Flag) {
  if (Flag == 1) networkMgr().DispatchEvent(NetworkMgr::NETEVENT_CONNECTED);
}

// Where the account may enter instead: "1001,1002" as the names of those servers.
std::string EntryErrorText(std::string_view hostIds) {
  constexpr int kText = 26;
  constexpr std::size_t kMostBytes = 1024;
  // Ids that are no number or belong to no known server are skipped. With two known servers A and
  // B the result is "A][B": only the inner brackets are put in here, none before the first name or
  // after the last.
  std::string names;
  for (const std::string& id : text::split(hostIds.substr(0, kMostBytes), ",")) {
    const Value number = text::ToNumber(id);
    const LoginData::Server* const server = number ? loginData().FindServer(number.Int()) : nullptr;
    if (server) names += (names.empty() ? "" : "][") + server->Name;
  }
  return text::Format(MessageMgr().GetMsgById(kText).Text(), {names});
}

// Codes 7 and 20 still remember the account although the login ends. With 20, Msg is a list of
// host ids and has to be turned into a sentence first; with other codes it is shown as it comes.
void c_login_error(int ErroNum, const std::string& Msg) {
  constexpr int kAccountKnown = 7, ENTRYERR = 20;
  if (ErroNum == kAccountKnown || ErroNum == ENTRYERR) loginData().RememberAccount();
  c_close_connection(ErroNum == ENTRYERR ? EntryErrorText(Msg) : Msg);
}

void c_login_wait(const std::string& Info) {
  // The alert takes over the waiting: the request's overlay would cover its button and time out.
  if (!sceneMgr().GetCurScene()) networkMgr().ResetPtoQueue();
  if (const Ref<clsComp2DPromptMgr> prompt = global().ViewerShared_Prompt) {
    prompt->DelAlertMsg();  // the wait as it was told before
    // Cancelling closes the connection. If the login goes on instead, c_login_account_info takes
    // this alert away.
    prompt->AddAlertMsg(Info,
                        {.CallBack = [] { c_close_connection(kLoggedOut); }, .BtnName1 = "取消"});
  }
}

void c_login_checkstr(const std::string& NewCheckStr) { loginData().CheckStr = NewCheckStr; }

void c_login_account_add(int Version_ok, const std::string& /*RsaText*/) {
  if (Version_ok != 1) return;
  ReportLoginStep(100);
  loginData().RememberAccount();
}

// Replaces the roles instead of adding to them, and takes only the first entry. An empty list
// leaves no role, which EnterWithRole treats as a failure.
void c_login_all_player_info(const Value& hero_login) {
  UserMgr().DelAllUserData();
  if (hero_login[1]) UserMgr().AddUserData(hero_login[1]);
}

void c_login_last_player_info(const Value& LastPlayerInfo) {
  UserMgr().SetLastUserData(LastPlayerInfo);
}

// Logs the channel's details, held as one text with fields parted by semicolons. Only an empty
// text counts as failure; the number of fields is not checked.
bool CheckSdkInfo() {
  const std::string& info = extension_sdktools().GetSdkInfo();
  if (info.empty()) return false;
  const std::vector<std::string> fields = text::split(info, ";");
  const std::vector<Value> values(fields.begin(), fields.end());
  host().app.Log(text::Format(
      "c_login_account_info AppId = %s, CchId = %s, MdId = %s, SdkVersion = %s", Args(values)));
  return true;
}

// Begins the opening stage for an account whose drama is unfinished. Without a BornStageId nothing
// is started. Uid is kept as the prologue's role until c_login_player_info clears it.
void StartPrologue(const Value& UserRule, const Value& Uid, bool withFansView) {
  const Value stage = objdata::GetRoleCfg(UserRule)["BornStageId"];
  if (!stage) return;
  clsUserMgr& users = UserMgr();
  users.TMPHEROUID = loginData().PrologueRole = Uid;
  snapshot().CleanStageSnapshot();  // they show what this role has yet to see
  // This variant goes straight to the stage, without video or fans view.
  if (EnvConst().MAJIA) return users.AddTempUser(stage.Int());

  // Removing first keeps a second start from leaving two listeners. The listener also removes
  // itself, so that one end of the video enters the stage once. It holds the stage by value, as it
  // runs after this function has returned.
  users.RemoveEvent("PlayWelcomeVideo");
  users.AddEvent("PlayWelcomeVideo", {"Event_WelcomVideoStop"}, [stage](const Raised&) {
    UserMgr().RemoveEvent("PlayWelcomeVideo");
    UserMgr().AddTempUser(stage.Int());
  });
  const Value playVideo(Function([](const Args&) {
    constexpr const char* kFile = "cg01.mp4";
    host().phone.Ask("playVideo", {host().files.FullPath(kFile).value_or(kFile)});
    return Value();
  }));
  if (withFansView) ShowFansCollectView({playVideo});
  // If the fans view is up, it has been given the video to start; otherwise the video starts now.
  if (!uiMgr().IsUiShow("FansCollectView")) playVideo.Call({});
}

void EnterWithRole() {
  clsUserMgr& users = UserMgr();
  const Records<clsUserData>& roles = users.GetUserData();
  if (roles.Count() == 0) {
    // Guard keeps the failure inside, so that the connection is still closed below.
    host().app.Guard([] { Fail("the account has come without its role"); });
    return c_close_connection("登陆异常");
  }
  // A hero already chosen is kept; otherwise the first role is taken.
  if (!users.Hero()) users.HEROUID = roles.begin()->first;
  networkMgr().SendPto("s_login_player_enter",
                       {"c_enter_place", "c_enter_mini_city", "c_login_error"},
                       {objdata::CallBackStopLoadingMusic}, {users.HEROUID});
}

// Takes down the waiting alert, then splits the way: FinishDrama 0 starts the prologue, other
// values enter with the role. Fans -1 asks for the fans view. An empty Account keeps the name
// known so far and skips the channel check.
void c_login_account_info(const Value& UserRule, int /*Size*/, const std::string& Account,
                          const Value& Uid, int Fans, int FinishDrama) {
  if (global().ViewerShared_Prompt) global().ViewerShared_Prompt->DelAlertMsg();
  if (!Account.empty()) {
    if (extension_sdktools().NeedSdk() && !CheckSdkInfo()) return c_close_connection("登陆异常");
    global().LoginAccount = loginData().Account = Account;
  }
  loginData().RememberAccount();
  FinishDrama == 0 ? StartPrologue(UserRule, Uid, Fans == -1) : EnterWithRole();
}

void c_login_player_info(const Value& Uid, const std::string& Name, int Level, int /*HostId*/,
                         const Value& /*ServerName*/, double CreateTime) {
  UserMgr().EnterAs(Uid);
  loginData().PrologueRole = {};
  ReportLoginStep(110);
  extension_sdktools().SubmitExtendData(clsSdkTools::SDK_ROLE_INFO_CREATE,
                                        {.Uid = Uid,
                                         .Name = Name,
                                         .Level = Level,
                                         .CreateTime = CreateTime,
                                         .ServerName = loginData().GetServerName(),
                                         .HostId = loginData().GetHostId()});
  global().IsFirstLogin = true;
}

void c_login_ok() {
  // Without a hero the flag stays as it was.
  if (UserMgr().Hero()) global().IsFirstLogin = true;
}

}  // namespace

void InstallLoginHandlers() {
  INSTALL_HANDLER(c_close_connection);
  INSTALL_HANDLER(c_login_version);
  INSTALL_HANDLER(c_login_needverify);
  INSTALL_HANDLER(c_reconnect_flag);
  INSTALL_HANDLER(c_login_error);
  INSTALL_HANDLER(c_login_wait);
  INSTALL_HANDLER(c_login_checkstr);
  INSTALL_HANDLER(c_login_account_add);
  INSTALL_HANDLER(c_login_all_player_info);
  INSTALL_HANDLER(c_login_last_player_info);
  INSTALL_HANDLER(c_login_account_info);
  INSTALL_HANDLER(c_login_player_info);
  INSTALL_HANDLER(c_login_ok);
}
