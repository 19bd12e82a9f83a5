/*
 * Runs the login view: it fills in account, password and server, and hands over to networkMgr when
 * the player enters. The edit fields write straight into loginData(), so nothing has to be
 * collected at the end. Server list and bulletin are asked for while the view is already usable,
 * and their replies refresh it if it is still open.
 */
#include "link/loginEnterView.h"

#include <algorithm>

#include "base/client.h"
#include "base/const.h"
#include "base/extension/sdk.h"
#include "base/extension/sensor.h"
#include "base/global.h"
#include "base/userHub.h"
#include "core/text.h"
#include "host/gui/label.h"
#include "host/gui/list.h"
#include "link/loginData.h"
#include "link/networkMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/comp2DPromptMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/longText.h"
#include "screen/widget/resMgr.h"

clsLoginEnterView::clsLoginEnterView() = default;
clsLoginEnterView::~clsLoginEnterView() = default;

void clsLoginEnterView::OnCreate(const Args& /*params*/) {
  if (loginData().FindServers) loginData().FindServers();
  clsCompBaseUI::OnCreate("login/loginEnterView");
  BindEdit("EditAccount"_n, loginData().Account);
  BindEdit("EditPassword"_n, loginData().Password);
  Comp<Edit>("EditPassword"_n).SetMasked(true);
  ShowServer();
  Comp("BtnServer"_n).On(UiEvent::OnLButtonUp, [this] { ShowServerlistView(); });
  Comp("BtnCloseList"_n).On(UiEvent::OnLButtonUp, [this] { ShowServer(); });
  Comp<Label>("LabVersion"_n)
      .SetText(text::Format(GetCompsCfgByName("LabVersion"_n)["Text"_n].Text(),
                            {std::max(global().ENGINE_VER, 0), std::max(global().VER, 0)}));
  Comp("BtnEnter"_n).On(UiEvent::OnLButtonUp, [this] { EnterGame(); });

  m_Prompt = std::make_unique<clsComp2DPromptMgr>();
  m_Prompt->OnCreate();
  m_Prompt->SetPosition(Const::SCREEN_W_2, Const::SCREEN_H_2);
  m_Prompt->JoinIn(*this);
  // networkMgr shows its messages through this shared prompt, so connection trouble can be told
  // here although there is no scene.
  global().ViewerShared_Prompt = m_Prompt;
  uiMgr().TakeBlockWait(GetUiParent());
  // Emptied as it is read, so that the next login view does not show it again.
  const std::string notice = std::exchange(loginData().Notice, {});
  if (!notice.empty()) m_Prompt->AddAlertMsg(notice);

  AskOperator();
  vorn_extools::StartSensor();
  UserHub().RegisterEvent("ShakingBg");
  // The handler captures this, so OnDestroy has to remove it under the same key.
  UserHub().AddEvent("clsLoginEnterView", {"ShakingBg"}, [this](const Raised& event) {
    ShakingBg(event[0].Number(), event[1].Number());
  });
}

void clsLoginEnterView::OnDestroy() {
  UserHub().RemoveEvent("clsLoginEnterView");
  vorn_extools::StopSensor();
  Destroy(m_Prompt);
  clsCompBaseUI::OnDestroy();
}

// The edit's handler keeps a reference to text, which therefore has to outlive the edit. The
// strings passed here belong to loginData(), not to the view.
void clsLoginEnterView::BindEdit(Name name, std::string& text) {
  const Ref<Edit> edit = &Comp<Edit>(name);
  edit->SetText(text);
  edit->On(UiEvent::OnChanged, [edit, &text] { text = edit->GetText(); });
}

void clsLoginEnterView::ShowServer() {
  Comp<Label>("LabServer"_n).SetText(loginData().GetServerName());
  Comp("ServerList"_n).SetVisible(false);
}

void clsLoginEnterView::ShowServerlistView() {
  const Ref<List> list = &Comp<List>("ListServers"_n);
  list->RemoveAllItems();
  for (const LoginData::Server& server : loginData().Servers) {
    // Compares addresses, which works because the loop goes over the very vector that GetServer
    // points into; a copied server would not match.
    const bool isChosen = &server == loginData().GetServer();
    const Hold<Button> button =
        resMgr().CreateButton(isChosen ? "通用新_按钮1" : "通用新_按钮2", true, server.Name);
    button->SetAnchorPoint(0, 0);
    button->SetSize(list->GetSize().w, 56);
    button->Caption()->SetSize(list->GetSize().w, 0);
    button->Caption()->SetFontSize(24);
    // Captures the id and not the server, since a reply may replace the whole vector while the
    // list is open. If the id is gone by then, GetServer falls back to the first server.
    button->On(UiEvent::OnLButtonUp, [this, id = server.HostId] {
      loginData().Choose(id);
      ShowServer();
    });
    const Hold<Node> row = resMgr().CreatePanel();
    row->SetSize(list->GetSize().w, 66);
    row->AddChild(button);
    list->AddItem(row);
  }
  Comp("ServerList"_n).SetVisible(true);
}

// Which servers there are, which only phones ask for, and the bulletin. That shows by itself once.
void clsLoginEnterView::AskOperator() {
  constexpr double kTimeOut = 5;
  // Wraps a callback so that an answer arriving after the view has gone is dropped; without the
  // check it would use a dead this.
  const auto ifOpen = [root = GetUiParent()](auto call) {
    return [=](const auto&... answer) {
      if (root) call(answer...);
    };
  };
  vorn_extools::GMSReqServerList(ifOpen([this](const Value& reply) {
                                   loginData().ReadServers(reply["data"]);
                                   ShowServer();
                                 }),
                                 {}, kTimeOut, loginData().Account,
                                 extension_sdktools().GetToken());
  Comp("BtnBulletin"_n).On(UiEvent::OnLButtonUp, [this] { ShowBulletin(); });
  Show("BtnBulletin"_n, !loginData().bulletin.content.empty());
  if (loginData().bulletin.isSeen) return;
  vorn_extools::GMSGetLoginBulletin(
      ifOpen([this](std::string_view title, std::string_view content) {
        constexpr int kMostCharacters = 2000;
        // An empty answer leaves isSeen false, so the next login view asks again.
        if (content.empty()) return;
        // The limit counts characters, not bytes, so it does not cut a Chinese character in two.
        loginData().bulletin = {std::string(title), text::utf8sub(content, 1, kMostCharacters),
                                true};
        Show("BtnBulletin"_n, true);
        ShowBulletin();
      }),
      {}, kTimeOut);
}

void clsLoginEnterView::ShowBulletin() {
  clsCompBaseUI& board = SetPart("Bulletin"_n, "login/bulletin");
  board.SetText("Title"_n, loginData().bulletin.title);
  ShowLongText(board, "List"_n, "login/bulletinText", loginData().bulletin.content);
}

// The phone's tilt, in m/s2 of its gravity.
void clsLoginEnterView::ShakingBg(double x, double y) {
  constexpr double kMost = 10, kStep = 5;
  // A tilt of 4 moves the background by 20 sideways, but by 10 up or down. Beyond 10 the tilt is
  // cut off, so the shift stays within 50 and 25.
  const double swayX = std::clamp(x, -kMost, kMost) * kStep;
  const double swayY = std::clamp(y, -kMost, kMost) * kStep / 2;
  const Ref<Node> background = &Comp("Background"_n);
  // Readings may come faster than the 0.2 seconds that a move takes; the running move is stopped
  // so that it does not compete with the new one.
  background->StopActions();
  background->RunAction(action::MoveTo(0.2, Const::SCREEN_W_2 + swayX, Const::SCREEN_H_2 + swayY));
}

// With a channel, its token stands for account and password.
void clsLoginEnterView::EnterGame() {
  const clsSdkTools& sdk = extension_sdktools();
  // Without a channel login this press asks the phone for one and does not start the connection.
  if (sdk.NeedSdk() && !sdk.CheckSdkLogin()) return host().phone.Ask("gameLogin");
  networkMgr().Start();
}

void ReturnToLogin() {
  uiMgr().DestroyAll();
  sceneMgr().DestroyAll();
  ShowLoginEnterView();
  ClearClientData();
}
