/*
 * Runs the login screen. Edits of the account go straight into LoginData, and the enter button
 * opens the main scene. The prompt manager made here is shared through global(), while sensor
 * readings arrive as ShakingBg events that move the background. OnDestroy takes back the handler,
 * the sensor and the prompts before the layout goes.
 */
#include "screen/view/loginEnterView.h"

#include <algorithm>

#include "base/client.h"
#include "base/const.h"
#include "base/extension/sensor.h"
#include "base/global.h"
#include "base/userHub.h"
#include "core/text.h"
#include "host/gui/label.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/comp2DPromptMgr.h"
#include "screen/view/loginData.h"
#include "screen/view/uiMgr.h"

clsLoginEnterView::clsLoginEnterView() = default;
clsLoginEnterView::~clsLoginEnterView() = default;

void clsLoginEnterView::OnCreate(const Args& /*params*/) {
  clsCompBaseUI::OnCreate("login/loginEnterView");
  const Ref<Edit> account = GetCompsByName<Edit>("EditAccount"_n);
  account->SetText(loginData().Account);
  account->On(UiEvent::OnChanged,
              [this] { loginData().Account = GetCompsByName<Edit>("EditAccount"_n)->GetText(); });
  GetCompsByName<Label>("LabServer"_n)->SetText(loginData().ServerName);
  // Version numbers below zero are shown as 0.
  GetCompsByName<Label>("LabVersion"_n)
      ->SetText(text::Format(GetCompsCfgByName("LabVersion"_n)["Text"_n].Text(),
                             {std::max(global().ENGINE_VER, 0), std::max(global().VER, 0)}));
  GetCompsByName("BtnEnter"_n)->On(UiEvent::OnLButtonUp, [this] { EnterGame(); });

  m_Prompt = std::make_unique<clsComp2DPromptMgr>();
  m_Prompt->OnCreate();
  m_Prompt->SetPosition(Const::SCREEN_W_2, Const::SCREEN_H_2);
  m_Prompt->JoinIn(*this);
  global().ViewerShared_Prompt = m_Prompt;
  uiMgr().TakeBlockWait(GetUiParent());

  vorn_extools::StartSensor();
  UserHub().RegisterEvent("ShakingBg");
  // The handler holds this, so OnDestroy has to remove it under the same name.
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

// The phone's tilt, in m/s2 of its gravity.
void clsLoginEnterView::ShakingBg(double x, double y) {
  constexpr double kMost = 10, kStep = 5;
  // A reading of 4 moves the background by 20 and one of 12 counts as 10, so by 50. Up and down it
  // moves half as far, at most 25.
  const double swayX = std::clamp(x, -kMost, kMost) * kStep;
  const double swayY = std::clamp(y, -kMost, kMost) * kStep / 2;
  const Ref<Node> background = GetCompsByName("Background"_n);
  // Stops the move to the previous reading, or two moves would work on the same position.
  background->StopActions();
  background->RunAction(action::MoveTo(0.2, Const::SCREEN_W_2 + swayX, Const::SCREEN_H_2 + swayY));
}

// Without a server there is the first city in local play.
void clsLoginEnterView::EnterGame() {
  constexpr int kCity = 10000, kX = 32 * Const::GRID_SIZE, kY = 20 * Const::GRID_SIZE;
  sceneMgr().ShowMainScene({kCity, kX, kY, 1, "城镇场景"});
}
