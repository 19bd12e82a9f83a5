/*
 * Finds out what is installed and what the server offers, and plans the update from the two. The
 * requests run in a fixed order: the environment, which supplies the asset address, then the
 * engine and resource numbers, then the digest list if the resources differ or an update was left
 * unfinished. Each goes through Fetch, whose failures lead to TryAgain and, after the last
 * attempt, to AskToTryAgain. A full disk leads to TellFull instead, which starts a whole new pass.
 * The results collect in m_Package, m_Local, m_Remote and m_Plan.
 */
#include <algorithm>
#include <cmath>
#include <utility>

#include "base/client.h"
#include "base/envConst.h"
#include "base/extension/sdk.h"
#include "base/global.h"
#include "core/text.h"
#include "launch/addresses.h"
#include "launch/clsLaunch.h"
#include "launch/httpDown.h"
#include "launch/launch.h"
#include "launch/overlay.h"

namespace {

// Of replies, in bytes.
constexpr std::int64_t kMostOfRecord = 64 << 10, kMostOfList = 64 << 20;

}  // namespace

void clsLaunch::ClearFilesByCheckVersion() {
  m_Screen->UpdateProgressLabel("开始检查版本");
  m_Package = Versions::Read(Versions::kPackage);
  // A newer package has been installed over the updates of an older one.
  const bool isNewPackage =
      m_Package.engine && m_Package.res && Versions::Read(Versions::kInstalled).IsBehind(m_Package);
  if (isNewPackage) overlay::ClearData();
  m_Screen->UpdateProgressLabel("完成检查版本");
}

void clsLaunch::InitEnv() {
  extension_sdktools().DoStep(GameStepCollector::GetCDNVersion);
  // Without a resource number there is nothing to compare with the server, so no request is made
  // at all.
  if (!m_Package.res) {
    host().app.Log("Start without update check");
    m_Screen->UpdateProgress(1);
    return Enter(State::Leaving);
  }
  host().app.Log("--------------InitEnv");
  const std::string time = "&" + std::to_string(host().time.Wall() / 100);
  m_EnvUrl =
      FormatEnvUrl(EnvConst().ENV_URL.ToText()) + time + "&pkgver=" + m_Package.Text() + time;
  // Counting from 0 gives this state six attempts, 0 to 5, where the default of 1 gives five. The
  // address is kept in m_EnvUrl, so the repeats ask for the same one.
  Enter(State::Environment, 0);
}

void clsLaunch::DownloadEnv() {
  const std::string path = "r_env.txt";
  m_Screen->UpdateProgressLabel("加载中...." + std::to_string(m_Count));
  const char* const failure = "--------------- download env failed";
  Fetch(m_EnvUrl, path, failure, kMostOfRecord, [this, path](int status) {
    const char* problem = nullptr;
    // The order matters: the file has to be applied before ASSET_URL is looked at, as it may be
    // what sets it. A reply that is no use goes straight to the player, while a request that fails
    // is repeated by Fetch first.
    if (status != 200) {
      problem = "-------------download error";
    } else if (!EnvConst().ApplyFile(path)) {
      problem = "------------- file error:";
    } else if (!EnvConst().ASSET_URL) {
      problem = "asset url not found";
    }
    if (!problem) return CheckPatchUpdate();
    host().app.Log(problem);
    AskToTryAgain();
  });
}

void clsLaunch::CheckPatchUpdate() {
  extension_sdktools().DoStep(GameStepCollector::GetVersion);
  m_Local = Versions::Read(Versions::kInstalled);
  if (!m_Local.res) {
    // Nothing tells what the updated files are worth: the package counts again.
    overlay::ClearData();
    // The package has a resource number here, as InitEnv has turned away one without, so
    // m_Local.res is set from now on.
    m_Local = m_Package;
    if (!m_Local.Write(Versions::kInstalled)) return TellFull(kMiB);
  }
  global().VER = m_Local.res.value_or(0);
  global().ENGINE_VER = m_Local.engine.value_or(0);
  m_Screen->SetVersion("当前版本: " + m_Local.Text());
  Enter(State::EngineVersion);
}

// Serves both version states. The reply is saved under the same name with or without the "_w",
// because FinishUpdate later renames r_engine.ver and r_res.ver.
void clsLaunch::DownloadVersion() {
  const bool isEngine = m_State == State::EngineVersion;
  const std::string record = isEngine ? "engine.ver" : "res.ver";
  m_Screen->UpdateProgressLabel(isEngine ? "获取版本号..." : "获取资源号...");
  const std::string url = AssetUrl(record + (EnvConst().IS_WHITE ? "_w" : ""));
  const char* const failure = "download version error:";
  Fetch(url, "r_" + record, failure, kMostOfRecord, [this, isEngine](int status) {
    if (status != 200) return TryAgain();
    m_Remote = Versions::Read(Versions::kRemote);
    // Only the number just asked for is tested, since the resource number may not have been
    // fetched yet in the engine's turn.
    if (!(isEngine ? m_Remote.engine : m_Remote.res)) {
      m_Screen->UpdateProgressLabel("获取版本号失败!");
      return AskToTryAgain();
    }
    isEngine ? Enter(State::ResVersion) : CheckResUpdate();
  });
}

void clsLaunch::CheckResUpdate() {
  const auto compare = [](const char* what, std::optional<int> local, std::optional<int> remote) {
    host().app.Log(text::Format("local %s ver:%d -> remote %s ver:%d",
                                {what, local.value_or(0), what, remote.value_or(0)}));
  };
  compare("engine", m_Local.engine, m_Remote.engine);
  compare("res", m_Local.res, m_Remote.res);
  // Any difference in the resource number leads to the list, a lower number on the server too. A
  // difference in the engine number alone does not; it only matters to CheckEngineUpdate.
  if (m_Local.res != m_Remote.res || overlay::IsUnfinished()) return Enter(State::DigestList);
  if (CheckEngineUpdate()) StartGame();
}

void clsLaunch::DownloadMD5List() {
  const std::string archive = "r_md5.txt.zip";
  const std::string version = m_Remote.Text();
  const auto onOk = [this, archive, version](int status) {
    Files& files = host().files;
    const bool isUnpacked =
        status == 200 && files.Unzip(archive, "md5.txt", "r_md5.txt", kMostOfList);
    // The archive goes whether or not it could be unpacked; from here on only r_md5.txt is used.
    files.Remove(archive);
    if (isUnpacked) launch().unpackedList = version;
    // The list that an earlier pass has unpacked may do.
    const bool mayDo = EnvConst().SKIPCHECK_MD5 && launch().unpackedList == version;
    if (status == 200 && (isUnpacked || mayDo)) return GeneDownloadList();
    host().app.Log("download md5list error:" + std::to_string(status));
    TryAgain();
  };
  const auto onProgress = [this](std::int64_t now, std::int64_t total) {
    // A total of 0 or less is taken as 1 to keep the division valid, and the share is capped at 1.
    // For example 50 of 200 bytes give 0.25, shown as 25, and 300 bytes of an unknown total of 0
    // give 1.
    const double share = std::min(1.0, static_cast<double>(now) / std::max<double>(total, 1));
    m_Screen->UpdateProgressLabel(text::Format("正在获取更新列表... %d %%", {share * 100}));
    m_Screen->UpdateProgress(share);
  };
  Fetch(AssetUrl(version + "/assets/md5.txt.zip"), archive, "download md5list error:", kMostOfList,
        onOk, IfAlive(this, onProgress));
}

void clsLaunch::GeneDownloadList() {
  // The installed list is made anew before it is read below, so that the plan rests on the new
  // one.
  if (overlay::IsUnfinished() && !overlay::ListAnew()) return TellFull(kMiB);
  const DigestLists lists{overlay::ReadList("md5.txt"), overlay::ReadInstalledList(),
                          overlay::ReadList("r_md5.txt")};
  host().app.Log("--------------RCount" + std::to_string(lists.remote.size()));
  // Planning with an empty list would put all installed files up for removal and all files of the
  // package up for hiding.
  if (lists.remote.empty()) return TryAgain();  // no release is without files
  const bool CheckMd5 = EnvConst().RECHECK_VER == Value(*m_Remote.res);
  m_Plan = PlanUpdate(lists, CheckMd5, overlay::DigestOfFile);
  // Added to and not overwritten: a library that came with the launcher's own files is no longer a
  // change in the pass that follows, but the restart is still due.
  launch().needsRestart |= m_Plan.hasProgram;
  extension_sdktools().DoStep(GameStepCollector::GetUpdateResList);

  if (!m_Plan.launch.empty()) return Enter(State::SelfUpdate);
  if (!CheckEngineUpdate()) return;
  constexpr double kMostUnasked = 1 << 20;  // bytes
  // Exactly 1048576 bytes still download unasked; one byte more brings up the prompt, unless SLUP
  // is set.
  const bool asks = !EnvConst().SLUP && TotalSize(m_Plan.res) > kMostUnasked;
  Enter(asks ? State::SizePrompt : State::Download);
}

// Starts one request for the current state. onOk gets the final status whatever it is, so it has
// to test for 200 itself; onErr covers requests that fail. Both are tied to this launcher here,
// but onProgress is passed on as it is, so a caller that captures the launcher has to wrap it.
void clsLaunch::Fetch(const std::string& url, const std::string& path, const std::string& failure,
                      std::int64_t most, Closure<void(int status)> onOk,
                      Http::OnProgress onProgress) {
  m_Screen->UpdateProgress(-1);
  const auto onErr = [this, failure](const std::string& problem) {
    host().app.Log(failure + problem);
    TryAgain();
  };
  HttpDown(url, path, IfAlive(this, std::move(onOk)), IfAlive(this, onErr), std::move(onProgress),
           DOWN_TIMEOUT, most);
}

void clsLaunch::TryAgain() {
  constexpr int MAX_DOWNLOADTIME = 5;
  // Asked first, because repeating a download does not help while the disk is full.
  if (host().files.TakeFull()) return TellFull(kMiB);
  m_Count < MAX_DOWNLOADTIME ? Enter(m_State, m_Count + 1) : AskToTryAgain();
}

void clsLaunch::AskToTryAgain() {
  std::string problem = "获取资源号失败，请检查网络！";
  // The count that the player's retry starts from: 0 allows six more attempts, 1 allows five.
  int firstCount = 0;
  if (m_State == State::Environment) problem = "网络连接问题，请检查网络！";
  if (m_State == State::DigestList) {
    problem = "获取更新列表失败，请检查网络！";
    firstCount = 1;
  }
  m_Screen->ShowPopMsg({.Msg = "#r#r#r#l5#cFFEE00" + problem,
                        .Title = "#l5错误",
                        .OkInfo = {.Func = [this, firstCount] { Enter(m_State, firstCount); }}});
}

void clsLaunch::TellFull(double needed) {
  host().files.TakeFull();  // what comes now is another attempt
  // At least 1 MiB is named, even if the room seems to suffice. With 5 MiB needed and 3.5 MiB
  // free, 1.5 MiB are lacking and the message says 2. Callers that pass kMiB get 1.
  const double lacking = std::max(needed - static_cast<double>(host().files.Room()), kMiB);
  const std::string msg =
      text::Format("存储空间不足，请至少清理%dMB后重试", {std::ceil(lacking / kMiB)});
  m_Screen->ShowPopMsg(
      {.Msg = msg, .Title = "#l5提示", .OkInfo = {"#l5#t2重 试", [] { launch().ReloadLaunch(); }}});
}
