#include "launch/clsLaunch.h"

#include <utility>

#include "base/client.h"
#include "base/envConst.h"
#include "launch/addresses.h"
#include "launch/httpDown.h"
#include "launch/launch.h"
#include "launch/overlay.h"

namespace {

// A request that the launcher cannot do without.
struct Request {
  clsLaunch::State state;
  int firstCount;  // of its attempts, when the player asked for them
  const char* problem;
};

constexpr int MAX_DOWNLOADTIME = 5;  // attempts

constexpr const char* kNoVersion = "获取资源号失败，请检查网络！";
constexpr Request kRequests[] = {
    {clsLaunch::State::Environment, 0, "网络连接问题，请检查网络！"},
    {clsLaunch::State::EngineVersion, 0, kNoVersion},
    {clsLaunch::State::ResVersion, 0, kNoVersion},
    {clsLaunch::State::DigestList, 1, "获取更新列表失败，请检查网络！"},
};

}  // namespace

void clsLaunch::Enter(State state, int Count) {
  m_State = state;
  m_Count = Count;
  switch (state) {
    case State::SdkWait: return InitSdk();
    case State::SdkFailure: return ShowSdkFailure();
    case State::Logo: return ShowLogo(IfAlive(this, [this] { OnCreate({}); }));
    case State::Environment: return DownloadEnv();
    case State::EngineVersion:
    case State::ResVersion: return DownloadVersion();
    case State::DigestList: return DownloadMD5List();
    case State::SelfUpdate: return UpdateLaunch();
    case State::NewPackage: return;
    case State::SizePrompt: return AskForSize();
    case State::Download: return UpdateAsset();
    case State::Leaving: return DelayStartGame();
  }
}
