/*
 * Offers a new package where the engine number differs, and installs changed files in two rounds.
 * UpdateLaunch fetches the launcher's own files and starts another pass without moving the version
 * records, so that pass still finds the update due. UpdateAsset fetches the rest and ends in
 * FinishUpdate, which moves the records on. Both rounds go through RunDownload, which needs
 * m_Remote and m_Screen to be set.
 */
#include <cmath>
#include <utility>

#include "base/client.h"
#include "base/envConst.h"
#include "base/extension/sdk.h"
#include "base/global.h"
#include "core/text.h"
#include "launch/addresses.h"
#include "launch/clsLaunch.h"
#include "launch/launch.h"
#include "launch/overlay.h"

namespace {

void OpenLink(const std::string& url) { host().phone.Ask("openLink"_n, {url}); }

}  // namespace

// Any difference counts, a lower number on the server too. The package's own number is compared
// and not the installed one, because FinishUpdate sets the latter to the server's even where there
// was nowhere to get a new package.
bool clsLaunch::CheckEngineUpdate() {
  if (m_Package.engine == m_Remote.engine) return true;
  const EnvSettings& env = EnvConst();
  const Platform platform = host().app.GetPlatform();
  PopMsg msg{.Title = "#l5提示"};
  if (platform == Platform::Ios && env.IOS_APK_URL) {
    msg.Msg = "有新版本啦，请更新最新版本";
    msg.OkInfo = {"#l5#t2去更新", [] { OpenLink(EnvConst().IOS_APK_URL.ToText()); }};
  } else if (platform == Platform::Android && env.ANDROID_APK_URL) {
    msg.Msg = "有新版本啦，请点击下载按钮更新最新安装包";
    msg.OkInfo = {"#l5#t2下 载", [] {
                    OpenLink(FormatEnvUrl(EnvConst().ANDROID_APK_URL.ToText() + "?"));
                    host().app.Quit();
                  }};
  } else {
    return true;  // nowhere to get a new one
  }
  m_Screen->ShowPopMsg(msg);
  Enter(State::NewPackage);
  return false;
}

void clsLaunch::UpdateLaunch() {
  host().app.Log("--------------UpdateLaunch");
  RunDownload(m_Plan.launch, [] {
    host().gui.pictures.Forget();
    host().render.ClearUiCache();
    launch().ReloadLaunch();
  });
}

void clsLaunch::AskForSize() {
  const double size = TotalSize(m_Plan.res);
  // Whole MiB and hundredths are passed separately: 5505024 bytes are 5.25 MiB and give 5 and 25.
  // The hundredths are cut and not rounded, so 1.999 MiB gives 99 and not a three-digit 100.
  const std::string msg = text::Format(
      "#r#n#l5#s28#cFFEE00发现新版本，请立即更新#r#r#n#l5#s20#cFFEE00资源大小: "
      "%d#w003.#w003%02d%s#r#r#n#l5#s22建议在WIFI环境下下载",
      {size / kMiB, std::fmod(std::floor(size * 100 / kMiB), 100), "MB"});
  m_Screen->ShowPopMsg({.Msg = msg,
                        .Title = "#l5#t1更新提示",
                        .OkInfo = {"#l5#t2更 新", [this] { Enter(State::Download); }},
                        .RetInfo = {"#l5#t2取 消", [] { host().app.Quit(); }}});
}

void clsLaunch::UpdateAsset() {
  RunDownload(m_Plan.res, [this] { FinishUpdate(); });
}

void clsLaunch::RunDownload(const DigestMap& files, Closure<void()> onAllDone) {
  PatchDownload::Events events{.OnAllDone = std::move(onAllDone)};
  // The total is worked out once, before the download. It is 0 when no size in the list could be
  // read, hence the test before the division.
  events.OnProgress = [this, total = TotalSize(files)](double now) {
    m_Screen->UpdateProgressLabel(
        text::Format("更新下载中: %.2fM / %.2fM", {now / kMiB, total / kMiB}));
    m_Screen->UpdateProgress(total > 0 ? now / total : 0);
  };
  events.OnMismatch = [this](int Count) {
    m_Screen->UpdateProgressLabel(text::Format("下载更新文件 ... ...(第%d次尝试)", {Count}));
  };
  events.OnGiveUp = [this] {
    m_Screen->ShowPopMsg({.Msg = "下载文件错误，请稍后再试", .Title = "#l5提示"});
  };
  events.OnFull = [this](double needed) { TellFull(needed); };
  // The files come from the folder of the same version that DownloadMD5List took the list from.
  m_Download = std::make_unique<PatchDownload>(files, m_Remote.Text() + "/assets/", events);
  m_Download->Start();
}

// The records change once all that they vouch for is safe on the disk, that of the resources last.
void clsLaunch::FinishUpdate() {
  Files& files = host().files;
  // Each step runs only if the one before it succeeded. If the app stops between the two renames,
  // l_res.ver still has the old number, so the next CheckResUpdate sees a difference and goes
  // through the list again.
  const bool isDone = overlay::UpdateLocalMd5File(m_Plan) && files.Sync() &&
                      files.Rename("r_engine.ver", "l_engine.ver") &&
                      files.Rename("r_res.ver", "l_res.ver");
  if (!isDone) return TellFull(kMiB);
  files.Remove("r_md5.txt");
  global().VER = m_Remote.res.value_or(0);
  global().ENGINE_VER = m_Remote.engine.value_or(0);
  extension_sdktools().DoStep(GameStepCollector::FinishUpdate);
  Enter(State::Leaving);
}
