#include "base/extension/sdk.h"
#include "base/messages.h"
#include "combat/battle/frame/exitFrame.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"

namespace {

// The settings of a fight's pause, and the way to another account.
class clsSettingMainView : public clsCompBaseUI {
  GAME_CLASS(clsSettingMainView, clsCompBaseUI)

 public:
  void OnCreate(const Args& /*params*/) override {
    clsCompBaseUI::OnCreate("settings/view", true);
    m_Panel = NewFrame<clsCombatSystemSettingPanel>([] { ReleaseXSettingMainView(); });
    m_Panel->JoinIn(&Comp("PanelNode"_n));
    Show("LogoutBtn"_n, !extension_sdktools().NeedSdk());  // it has accounts of its own
    OnClick("LogoutBtn"_n, [] { for_maker().Call("c_close_connection"_n, {"已注销"}); });
  }
  void OnDestroy() override {
    Destroy(m_Panel);
    clsCompBaseUI::OnDestroy();
  }

 private:
  std::unique_ptr<clsCombatSystemSettingPanel> m_Panel;
};

}  // namespace

void AddSettings(Client&) { uiMgr().Offer<clsSettingMainView>("XSettingMainView"_n); }
