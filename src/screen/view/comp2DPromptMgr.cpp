#include "screen/view/comp2DPromptMgr.h"

#include <algorithm>
#include <utility>

#include "base/client.h"
#include "base/const.h"
#include "screen/view/promptBars.h"

using namespace action;

clsComp2DPromptMgr::clsComp2DPromptMgr() = default;
clsComp2DPromptMgr::~clsComp2DPromptMgr() = default;

void clsComp2DPromptMgr::OnCreate() {
  clsComp2D::OnCreate();
  m_ReportBar = AddBar("prompt/report");
  m_AlertMsg = std::make_unique<clsCompBaseUI>();
  m_AlertMsg->OnCreate("prompt/alert", true, true);
  // The others count from the middle of the screen.
  m_AlertMsg->SetPosition(-Const::SCREEN_W_2, -Const::SCREEN_H_2);
  m_AlertMsg->JoinIn(*this);
  DelAlertMsg();
}

std::unique_ptr<clsReportBar> clsComp2DPromptMgr::AddBar(const std::string& layout) {
  auto bar = std::make_unique<clsReportBar>();
  bar->OnCreate(layout, false, true);
  bar->JoinIn(*this);
  return bar;
}

void clsComp2DPromptMgr::OnDestroy() {
  for (std::unique_ptr<clsInfoBar>& bar : m_InfoBars) Destroy(bar);
  DelCombatInfoBars();
  for (auto* bar : {&m_ReportBar, &m_TeamReportBar}) Destroy(*bar);
  Destroy(m_MarqueeBar);
  Destroy(m_AlertMsg);
  clsComp2D::OnDestroy();
  CutRefs();  // global().ViewerShared_Prompt reads as none at once
}

// ---- Toasts

void clsComp2DPromptMgr::AddPrompt(const std::string& Msg, bool NotNeedBg) {
  constexpr std::size_t kMost = 7;
  if (NotNeedBg && !m_InfoBars.empty() && m_InfoBars.back()->GetMsg() == Msg) {
    DelPrompt(*m_InfoBars.back());
  }
  auto added = std::make_unique<clsInfoBar>();
  clsInfoBar& bar = *added;
  bar.OnCreate(Msg, NotNeedBg);
  bar.JoinIn(*this);
  bar.FadeOut(2, 1, [this, &bar] { DelPrompt(bar); });
  if (!m_InfoBars.empty()) {
    const clsInfoBar& last = *m_InfoBars.back();
    bar.SetPosition(0, last.GetPosition().y + (bar.GetHeight() + last.GetHeight()) / 2);
  }
  m_InfoBars.push_back(std::move(added));
  if (m_InfoBars.size() > 1) StackInfoBars();
  if (m_InfoBars.size() > kMost) DelPrompt(*m_InfoBars.front());
}

// The newest one stands on the middle of the screen, each older one on the next.
void clsComp2DPromptMgr::StackInfoBars() {
  double height = 0;
  for (auto bar = m_InfoBars.rbegin(); bar != m_InfoBars.rend(); ++bar) {
    const Ref<Node>& node = (*bar)->GetUiParent();
    node->StopActions();
    node->RunAction(Sequence(
        {MoveTo(0.2, 0, -(height + (*bar)->GetHeight() / 2)), Call([this] { RunBack(); })}));
    height += (*bar)->GetHeight();
  }
}

void clsComp2DPromptMgr::RunBack() {
  constexpr std::size_t kStay = 3;
  for (std::size_t i = 0; i + kStay < m_InfoBars.size(); ++i) {
    clsInfoBar& bar = *m_InfoBars[i];
    bar.FadeOut(0, 0.3, [this, &bar] { DelPrompt(bar); });
  }
}

void clsComp2DPromptMgr::DelPrompt(const clsInfoBar& bar) {
  const auto found = std::ranges::find(m_InfoBars, &bar, &std::unique_ptr<clsInfoBar>::get);
  Destroy(*found);
  m_InfoBars.erase(found);
}

// ---- Bars

void clsComp2DPromptMgr::AddReportMsg(const std::string& Msg, double Time) {
  m_ReportBar->ShowMsg(Msg, Time);
}

void clsComp2DPromptMgr::AddTeamReportMsg(const std::string& Msg, Name Icon) {
  if (!m_TeamReportBar) m_TeamReportBar = AddBar("prompt/teamReport");
  if (!Icon.Empty()) m_TeamReportBar->SetIcon(Icon);
  m_TeamReportBar->ShowMsg(Msg, 3);
}

void clsComp2DPromptMgr::AddCombatInfoBar(const std::string& Msg) {
  constexpr std::size_t kMost = 3;
  constexpr double kLine = 22, kSeconds = 3;
  for (const std::unique_ptr<clsReportBar>& line : m_CombatInfos) {
    if (line->Shows(Msg)) return line->StayFor(kSeconds);
  }
  if (m_CombatInfos.size() == kMost) {
    Destroy(m_GoneCombatInfo);
    m_GoneCombatInfo = std::move(m_CombatInfos.front());
    m_CombatInfos.erase(m_CombatInfos.begin());
    m_GoneCombatInfo->FadeOut([this] { Destroy(m_GoneCombatInfo); });
  }
  double height = 0;
  for (auto line = m_CombatInfos.rbegin(); line != m_CombatInfos.rend(); ++line) {
    height += kLine;
    (*line)->GetUiParent()->StopActions();
    (*line)->RunAction(MoveTo(0.2, 0, -height));
  }
  m_CombatInfos.push_back(AddBar("prompt/combatInfo"));
  m_CombatInfos.back()->ShowMsg(Msg, kSeconds);
}

void clsComp2DPromptMgr::DelCombatInfoBars() {
  for (std::unique_ptr<clsReportBar>& line : std::exchange(m_CombatInfos, {})) Destroy(line);
  Destroy(m_GoneCombatInfo);
}

// ---- Marquee

void clsComp2DPromptMgr::AddMarqueeMsg(const std::string& Msg, int Times) {
  m_MarqueeMsgData.push_back({Msg, Times});
  StartMarquee();
}

void clsComp2DPromptMgr::StartMarquee() {
  if (m_bRunningMarquee || m_MarqueeMsgData.empty()) return;
  if (!m_MarqueeBar) {
    m_MarqueeBar = std::make_unique<clsMarqueeBar>();
    m_MarqueeBar->OnCreate();
    m_MarqueeBar->JoinIn(*this);
  }
  const Marquee next = std::move(m_MarqueeMsgData.front());
  m_MarqueeMsgData.pop_front();
  m_bRunningMarquee = true;
  m_MarqueeBar->Run(next.Msg, next.Times, [this] {
    m_bRunningMarquee = false;
    StartMarquee();
  });
}

// ---- Alert

int clsComp2DPromptMgr::AddAlertMsg(const std::string& Msg, AlertOptions options) {
  const auto place = options.GoesFirst ? m_AlertMsgData.begin() : m_AlertMsgData.end();
  m_AlertMsgData.insert(place, {++m_Alerts, Msg, std::move(options)});
  ShowAlertMsg();
  return m_Alerts;
}

void clsComp2DPromptMgr::ShowAlertMsg() {
  m_AlertMsg->SetVisible(!m_AlertMsgData.empty());
  if (m_AlertMsgData.empty()) return;
  const Alert& alert = m_AlertMsgData.front();
  const AlertOptions& options = alert.options;
  const bool isPair = bool(options.CallBackFunc2);
  const auto offer = [&](Name button, bool isShown, const Closure<void()>& act) {
    m_AlertMsg->Show(button, isShown);
    m_AlertMsg->OnClick(button, [this, act, number = alert.number] {
      DelAlertMsg(number);
      if (act) act();
    });
  };
  offer("Btn1"_n, !options.NoBtn, options.CallBack);
  offer("Btn2"_n, isPair, options.CallBackFunc2);
  m_AlertMsg->Comp("Answers"_n).SetPosition(isPair ? 0 : 90, 0);
  m_AlertMsg->Show("Background"_n, !options.HideBg);
  m_AlertMsg->FillTexts(
      Table{{"Msg", alert.text}, {"Btn1", options.BtnName1}, {"Btn2", options.BtnName2}});
  m_AlertMsg->Bind2Top();
}

void clsComp2DPromptMgr::DelAlertMsg() {
  m_AlertMsgData.clear();
  ShowAlertMsg();
}

void clsComp2DPromptMgr::DelAlertMsg(int alert) {
  std::erase_if(m_AlertMsgData, [&](const Alert& each) { return each.number == alert; });
  ShowAlertMsg();
}
