#include "record/messageMgr.h"

#include <vector>

#include "base/global.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "base/userHub.h"
#include "core/text.h"
#include "link/loginEnterView.h"
#include "link/networkMgr.h"
#include "record/feedbackRow.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/comp2DPromptMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/fontStyle.h"

namespace {

// A battle is never interrupted: the main city shows a text of its own for it later.
void AskForRestart(clsComp2DPromptMgr& prompt, const std::string& text, bool isDemand) {
  constexpr int kSuggestion = 23, kDemand = 24;
  if (sceneMgr().IsCombatScene()) {
    global().m_NeedAlertMsgId = isDemand ? kDemand : kSuggestion;
    return;
  }
  const bool isIos = host().app.GetPlatform() == Platform::Ios;  // where no app restarts itself
  const auto restart = [isIos, text] {
    isIos ? host().phone.Ask("closeApp", {text}) : host().app.Restart();
  };
  if (isIos && isDemand) return restart();
  AlertOptions options{.CallBack = restart,
                       .BtnName1 = isIos ? "执行" : "重启",
                       .BtnName2 = "稍后",
                       .GoesFirst = isDemand};
  if (!isDemand) options.CallBackFunc2 = [] {};
  prompt.AddAlertMsg(text, options);
}

void ChooseServerAgain() {
  const auto login = dynamic_cast<clsLoginEnterView*>(uiMgr().GetCurUi().Get());
  if (!login) return ReturnToLogin();
  host().app.Log("-------------ShowServerlistView-------------");
  ClearClientData();
  login->ShowServerlistView();
}

}  // namespace

clsMessageMgr& MessageMgr() { return Client::Current().Get<clsMessageMgr>(); }

Closure<void()> AsksFirst(const std::string& question, const Closure<void()>& act) {
  return [=] { MessageMgr().Ask(question, act); };
}

clsMessageMgr::clsMessageMgr() {
  UserHub().RegisterEvent("ShowMessage");
  UserHub().AddEvent("clsMessageMgr", {"ShowMessage"}, [this](const Raised& event) {
    ShowMessage(std::string(event[0].Text()), event[1].Int());
  });
}

Value clsMessageMgr::GetMsgById(const Value& MessageId) const {
  const FeedbackRow* const row = FeedbackRow::kTable.Find(MessageId);
  return row ? Value(row->Content) : Value();
}

void clsMessageMgr::AddMessageById(const Value& MessageId, const Value& Args,
                                   const Value& extra) const {
  constexpr int kGoldLacking = 108;
  if (MessageId == kGoldLacking) return UserHub().DispatchEvent("GoldLacking"_n);
  const FeedbackRow* const row = FeedbackRow::kTable.Find(MessageId);
  if (!row) {
    if (MessageId) host().app.LogError("no feedback " + MessageId.ToText());
    return;
  }
  const int style = row->Style;
  if (style == kToast && sceneMgr().IsCombatScene()) return;

  std::vector<Value> values;  // the names among them are no markup
  for (const auto& [place, value] : Args) {
    values.push_back(value.IsText() ? Value(PlainText(value.Text())) : value);
  }
  const std::string text =
      Args ? text::Format(row->Content, ::Args(values), text::Missing::AsItStands) : row->Content;

  if (style == kChat || style == kChatAndMarquee) AddSystemChat(text);
  if (style == kChat) return;
  if (row->ChatShow) AddSystemChat(text);
  ShowMessage(text, style == kChatAndMarquee ? kMarquee : style, extra);
}

void clsMessageMgr::ShowMessage(const std::string& MessageMsg, int style,
                                const Value& extra) const {
  if (style == kBackToServerList) {
    networkMgr().Close();
    networkMgr().ResetPtoQueue();
    return networkMgr().TellEnded(MessageMsg,
                                  {.CallBack = ChooseServerAgain, .BtnName1 = "重选服务器"});
  }
  const Ref<clsComp2DPromptMgr> prompt = global().ViewerShared_Prompt;
  if (!prompt) return;
  switch (style) {
    case kToast: return prompt->AddPrompt(MessageMsg);
    case kReport:
      return extra ? prompt->AddReportMsg(MessageMsg, extra.Number())
                   : prompt->AddReportMsg(MessageMsg);
    case kCombatInfo: return prompt->AddCombatInfoBar(MessageMsg);
    case kTeamReport: return prompt->AddTeamReportMsg(MessageMsg, extra.AsName());
    case kMarquee: return prompt->AddMarqueeMsg(MessageMsg, extra.Int(1));
    case kBareToast:  // over a window it could not be read without its plate
      return prompt->AddPrompt(MessageMsg, sceneMgr().IsCombatScene());
    case kSuggestRestart: return AskForRestart(*prompt, MessageMsg, false);
    case kDemandRestart: return AskForRestart(*prompt, MessageMsg, true);
  }
}

void clsMessageMgr::Ask(const std::string& question, Closure<void()> onYes) const {
  const Ref<clsComp2DPromptMgr> prompt = global().ViewerShared_Prompt;
  prompt->AddAlertMsg(question, {.CallBack = std::move(onYes), .CallBackFunc2 = [] {}});
}

void clsMessageMgr::AddSystemChat(const std::string& MessageMsg) const {
  const Table line{{"Name", ""},
                   {"Channel", CONST()["NAME2CHANNEL_ID"_n]["CHAT_SYSTEM"_n]},
                   {"Msg", MessageMsg},
                   {"SendTime", TimeMgr().GetTime()}};
  UserHub().DispatchEvent("SystemChat"_n, {line});
}
