#include "app/game.h"

#include <algorithm>

#include "app/dev/commandList.h"
#include "base/client.h"
#include "base/envConst.h"
#include "base/extension/notification.h"
#include "base/extension/sdk.h"
#include "base/extension/video.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/row/rowStore.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "city/board/explorePlayScene.h"
#include "city/lobby/campScene.h"
#include "city/mainScene.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/stageView.h"
#include "drama/editor/dramaScene.h"
#include "drama/story/miniScene.h"
#include "link/loginData.h"
#include "link/loginEnterView.h"
#include "screen/render/caches.h"
#include "screen/scene/keyboardMgr.h"
#include "screen/scene/sceneKinds.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/settingDataMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "sim/practiceServer.h"

namespace {

// Gives every view that there is its class.
void OfferViews() {
  uiMgr().Offer<clsLoginEnterView>("LoginEnterView");
  OfferStageViews();
  uiMgr().EndOffers();
}

}  // namespace

Game& game() { return Client::Current().Get<Game>(); }

Game::Game() {
  host().app.hooks.Destroy = [this] { Leave(); };
}

void Game::Enter() {
  App& app = host().app;
  const bool inner = EnvConst().PACKAGE_TYPE == Value("INNER");
  host().time.Seed(static_cast<std::uint64_t>(host().time.Wall()));
  app.ShowFps(inner || app.GetPlatform() == Platform::Desktop);
  host().camera.wallTest = true;
  app.hooks.EnterBackground = [this] { EnterBackground(); };
  app.hooks.EnterForeground = [this] { EnterForeground(); };

  loginData().Init();
  if (keepsAccounts) loginData().TakePlace();
  if (loginData().Servers.empty()) {
    // Whoever had the accounts may have ended since the last time.
    loginData().FindServers = [this] {
      if (practiceServer().IsListening()) return;
      Guarded([this] {
        if (keepsAccounts) practiceServer().Keep();
        loginData().Servers = {practiceServer().Listen()};
      });
    };
  }

  OfferScenes();
  sceneMgr().Offer<clsCombatScene>("CombatScene");
  sceneMgr().Offer<clsMainScene>("MainScene");
  sceneMgr().Offer<clsCampScene>("CampScene");
  sceneMgr().Offer<clsExplorePlayScene>("ExplorePlayScene");
  sceneMgr().Offer<clsMiniScene>("MiniScene");
  OfferViews();
  ShowLoginEnterView();
  settingDataMgr().Init();
  host().render.fadeIn = false;

  if (!EnvConst().IsRelease()) {
    OfferGmView();
    if (app.GetPlatform() == Platform::Desktop) uiMgr().Offer<clsDramaScene>("DramaScene");
  }
  // A marker file opens the developer view by taps, but never for players.
  global().NeedGMView = !EnvConst().IsRelease() && host().files.Exists("sclient.env");
  m_HasEntered = true;
}

bool Game::ReadAhead(const Closure<bool()>& isOver) {
  if (!m_HasEntered) return false;                     // the launcher may yet change them
  if (m_Pictures && m_Pictures->empty()) return true;  // they come last
  const auto forEachTable = [](const auto& read) {
    return std::ranges::all_of(RowSource::Declared(), [&read](const RowSource* table) {
      return table->layout == RowSource::Layout::FilePerRow || read(*table);
    });
  };
  if (!forEachTable([&](const auto& table) { return setting().ReadAhead(table.path, isOver); })) {
    return false;
  }
  if (!m_Pictures) {
    for (const std::string folder : {"setting/bounding", "setting/panel"}) {
      for (const std::string& name : setting().TablesIn(folder)) {
        m_Tables.push_back(folder + '/' + name);
      }
    }
    m_Pictures = host().files.List("res");
    host().world.GridOf({});  // reads the table of all worlds
  }
  for (; !m_Tables.empty(); m_Tables.pop_back()) {
    if (!setting().ReadAhead(m_Tables.back(), isOver)) return false;
  }
  if (!forEachTable([&](const auto& table) { return setting().Rows().ReadAhead(table, isOver); })) {
    return false;
  }
  for (; !m_Pictures->empty(); m_Pictures->pop_back()) {
    if (isOver()) return false;
    host().gui.pictures.NaturalSize(m_Pictures->back());
  }
  return true;
}

void Game::EnterBackground() {
  extension_sdktools().__HasEnterBackground = true;
  host().app.Log("__ENTER_BACKGROUND__");
  notification().RemoveAllNotifications();
  if (!UserHub().GetHeroUserData()) return;
  if (notification().IsNotifyDebug()) {
    notification().CreateAllNotifications_GM();
  } else {
    notification().CreateAllNotifications();
  }
}

void Game::EnterForeground() {
  host().app.Log("__ENTER_FOREGROUND__");
  notification().RemoveAllNotifications();
  if (GetVideoMgr().GetNeedResume()) {
    UserHub().DispatchEvent("Event_WelcomVideoStop");
    GetVideoMgr().SetNeedResume(false);
  }
  clsSdkTools& sdk = extension_sdktools();
  if (sdk.Sdk_Logout_InBackground) {
    sdk.ResetDataWhenLogout();
    for_maker().Call("c_close_connection", {"已注销"});
  } else {
    sdk.ResetEnterBackgroundFlags();
  }
}

void Game::Leave() {
  uiMgr().DestroyAll();
  sceneMgr().DestroyAll();
  ClearAllCache();
  host().app.Log("======================== 退出游戏 ========================");
}
