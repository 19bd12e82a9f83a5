/*
 * Runs the launcher's state machine, from starting the channel SDK to handing over to the game.
 * Enter records the state and the attempt and at once runs the step for them; steps lead on by
 * calling Enter again, directly or from a callback. Start has to come first, as InitSdk relies on
 * the settings it loads, and OnCreate makes the screen that the version and update steps write to.
 * EnterGame closes the pass, or OfferRepair takes over if entering fails.
 */
#include "launch/clsLaunch.h"

#include <utility>

#include "base/client.h"
#include "base/envConst.h"
#include "base/extension/sdk.h"
#include "base/global.h"
#include "launch/launch.h"
#include "launch/overlay.h"
#include "screen/render/audio.h"

// Both fields are set before the step runs because steps read them: DownloadVersion serves two
// states and tells them apart by m_State. NewPackage has no step, since CheckEngineUpdate puts up
// its message before entering it.
void clsLaunch::Enter(State state, int Count) {
  m_State = state;
  m_Count = Count;
  switch (state) {
    case State::SdkWait: return InitSdk();
    case State::SdkFailure: return ShowSdkFailure();
    case State::Logo: __AudioResume__(); return ShowLogo(IfAlive(this, [this] { OnCreate({}); }));
    case State::Environment: return DownloadEnv();
    case State::EngineVersion: return DownloadVersion();
    case State::ResVersion: return DownloadVersion();
    case State::DigestList: return DownloadMD5List();
    case State::SelfUpdate: return UpdateLaunch();
    case State::NewPackage: return;
    case State::SizePrompt: return AskForSize();
    case State::Download: return UpdateAsset();
    case State::Leaving: return DelayStartGame();
  }
}

void clsLaunch::Start() {
  __InitConst__();
  __InitEnvConst__();
  __AudioResume__();
  clsSdkTools& sdk = extension_sdktools();
  sdk.DoStep(GameStepCollector::OpenGame);
  sdk._NEED_SDK = static_cast<bool>(EnvConst().NEED_SDK);
  host().app.Log("需要接入SDK?  " + Value(sdk._NEED_SDK).ToText());
  host().phone.Ask("setSdkDebugFlag"_n, {sdk._NEED_SDK});
  Enter(State::SdkWait);
}

void clsLaunch::__InitConst__() {
  host().files.SetPathCache(false);  // files appear while the launcher runs
  host().gui.fonts.SetFont(0, "fonts/FZY4JW.ttf");
  host().gui.fonts.SetFont(2, "fonts/MinJianLing.TTF");
}

void clsLaunch::__InitEnvConst__() {
  EnvConst().SetDefaults();
  // These stay -1 until CheckPatchUpdate sets them, which a package without a resource version
  // does not reach.
  global().VER = global().ENGINE_VER = -1;
  EnvConst().ApplyFile("env.txt");
  EnvConst().ApplyFile("phoneinfo.txt");
}

// Checks repeatedly whether the SDK is up, counting in m_Count. Attempt 1 passes to 2 without a
// wait, attempts 2 to 19 each set a timer of 1, and attempt 20 gives up, which makes 18 waits.
void clsLaunch::InitSdk() {
  constexpr int kMostChecks = 20;
  clsSdkTools& sdk = extension_sdktools();
  host().app.Log("sdk 开始初始化 ...   ");
  if (!sdk.NeedSdk()) {
    host().app.Log("sdk 跳过初始化 ...   ");
    return Enter(State::Logo);
  }
  if (sdk.CheckSdkInit()) {
    host().app.Log("sdk 初始化成功 ...   ");
    sdk.DoStep(GameStepCollector::FinishSDKInit);
    return Enter(State::Logo);
  }
  if (m_Count >= kMostChecks) return Enter(State::SdkFailure);

  // Both flags are cleared after the request, so the later checks only wait; gameInit is asked for
  // again once one of the flags has been set anew.
  if (sdk.Sdk_First_Init || sdk.Sdk_Init_HasReturned) {
    host().app.Log(sdk.Sdk_First_Init ? "sdk 首次初始化 ..." : "sdk 首次初始化失败 ...");
    host().phone.Ask("gameInit"_n);
    sdk.Sdk_First_Init = sdk.Sdk_Init_HasReturned = false;
  }
  if (m_Count == 1) return Enter(State::SdkWait, 2);
  host().time.Call(1, false, IfAlive(this, [this] { Enter(State::SdkWait, m_Count + 1); }));
}

void clsLaunch::ShowSdkFailure() {
  if (extension_sdktools().IsHuaweiSdk()) {
    m_Screen.emplace();
    return m_Screen->ShowLogin([] { host().phone.Ask("gameLogin"_n); });
  }
  // The flag is kept in the Launch module and not here, so a later pass does not ask a second
  // time.
  if (std::exchange(launch().hasOfferedToClose, true)) return;
  host().phone.Ask("closeApp"_n, {"游戏初始化失败,请退出检查网络"});
}

void clsLaunch::OnCreate(const Value&) {
  m_Screen.emplace();
  ClearFilesByCheckVersion();
  InitEnv();
}

void clsLaunch::DelayStartGame() {
  constexpr double kSeconds = 0.2;
  host().time.Call(kSeconds, false, IfAlive(this, [this] { StartGame(); }));
}

void clsLaunch::StartGame() {
  if (!launch().needsRestart) return EnterGame();
  m_Screen->ShowPopMsg({.Msg = "有引擎更新，需要重启游戏",
                        .Title = "#l5提示",
                        .OkInfo = {"#l5#t2确 定", [] { host().app.Restart(); }}});
}

void clsLaunch::EnterGame() {
  const bool stands = Guarded([] {
    // What the launcher has read may be older than the update.
    host().gui.pictures.Forget();
    host().render.ClearUiCache();
    Client::Current().ForEachModule([](Module& module) { module.OnReload(); });
    host().gui.SetRoot(nullptr);
    host().files.SetPathCache(true);
    if (launch().EnterGame) launch().EnterGame();
  });
  if (!stands) return OfferRepair();
  // Read only after the game has been entered: a damaged file met on the way has marked the update
  // unfinished through NoteDamaged, and MarkFinished would undo that.
  if (!launch().hasDamage) overlay::MarkFinished();
  launch().End();
}

// Files that the login view cannot be built of are not those that have been installed. Where there
// are no updates, somebody is at work on them.
void clsLaunch::OfferRepair() {
  const bool hasUpdates = m_Package.res.has_value();
  if (hasUpdates) overlay::MarkUnfinished();
  m_Screen.emplace();
  m_Screen->ShowPopMsg({.Msg = hasUpdates ? "游戏文件已损坏，重新启动后将自动修复"
                                          : "登录界面的文件有误，日志中写明了位置",
                        .Title = "#l5提示",
                        .OkInfo = {"#l5#t2重 启", [] { host().app.Restart(); }}});
}
