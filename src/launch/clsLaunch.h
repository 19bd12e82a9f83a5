#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "base/clsObject.h"
#include "core/closure.h"
#include "host/http.h"
#include "launch/digestList.h"
#include "launch/launchScreen.h"
#include "launch/patchDownload.h"
#include "launch/versions.h"

// Brings the installed files up to what the asset server announces, then lets the game in. One
// launcher is one pass; an update of the launcher's own files starts another.
class clsLaunch : public clsObject {
  GAME_CLASS(clsLaunch, clsObject)

 public:
  // What the launcher waits for, and where that leads.
  enum class State {
    SdkWait,        // -> Logo, SdkFailure
    SdkFailure,     // the end
    Logo,           // -> Environment; Leaving if the package has no version
    Environment,    // -> EngineVersion
    EngineVersion,  // -> ResVersion
    ResVersion,     // -> DigestList, NewPackage, the game
    DigestList,     // -> SelfUpdate, NewPackage, SizePrompt, Download
    SelfUpdate,     // -> another pass
    NewPackage,     // the end: the player is to install it
    SizePrompt,     // -> Download, or the app ends
    Download,       // -> Leaving
    Leaving,        // -> the game, or a restart of the app
  };

  void Start();
  State GetState() const { return m_State; }

 private:
  void Enter(State state, int Count = 1);

  // Up to the launch screen.
  void __InitConst__();
  void __InitEnvConst__();
  void InitSdk();
  void ShowSdkFailure();
  void OnCreate(const Value& Oci) override;

  // What is installed and what the server offers. Each request is made several times before the
  // player is asked to have it made again.
  void ClearFilesByCheckVersion();
  void InitEnv();
  void DownloadEnv();
  void CheckPatchUpdate();
  void DownloadVersion();
  void CheckResUpdate();
  void DownloadMD5List();
  void GeneDownloadList();
  void Fetch(const std::string& url, const std::string& path, const std::string& failure,
             std::int64_t most, Closure<void(int status)> onOk, Http::OnProgress onProgress = {});
  void TryAgain();
  void AskToTryAgain();
  void TellFull(double needed);  // bytes

  // The update.
  bool CheckEngineUpdate();  // false: the way ends here
  void UpdateLaunch();
  void AskForSize();
  void UpdateAsset();
  void FinishUpdate();
  void RunDownload(const DigestMap& files, Closure<void()> onAllDone);

  // Into the game.
  void DelayStartGame();
  void StartGame();
  void EnterGame();
  void OfferRepair();

  State m_State = State::SdkWait;
  int m_Count = 1;  // attempts in this state
  std::string m_EnvUrl;
  Versions m_Package, m_Local, m_Remote;
  UpdatePlan m_Plan;
  std::optional<LaunchScreen> m_Screen;
  std::unique_ptr<PatchDownload> m_Download;
};
