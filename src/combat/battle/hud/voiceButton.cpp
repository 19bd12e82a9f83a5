#include "combat/battle/hud/voiceButton.h"

#include "base/global.h"
#include "base/setting.h"
#include "combat/services.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"
#include "screen/render/audio.h"
#include "screen/view/comp2DPromptMgr.h"
#include "screen/widget/compBaseUI.h"

namespace {

constexpr int kRecorderSound = 0;

void ChooseTeamChannel() {
  chatService().SetChannel(CONST()["NAME2CHANNEL_ID"_n]["CHAT_TEAM"_n].Int());
}

void StartRecording(const Ref<Node>& tips) {
  if (host().phone.voiceBusy) {
    if (const auto& prompt = global().ViewerShared_Prompt)
      prompt->AddPrompt("正在发送语音！请稍后！");
    return;
  }
  tips->SetVisible(true);
  audio().PauseSound(kRecorderSound, true);
  host().phone.Ask("voiceStart");
}

void EndRecording(const Ref<Node>& tips, bool sends) {
  if (!tips->IsVisible()) return;  // none was started
  tips->SetVisible(false);
  audio().PauseSound(kRecorderSound, false);
  if (sends) ChooseTeamChannel();
  host().phone.Ask(sends ? "voiceSend"_n : "voiceCancel"_n);
}

}  // namespace

void InitVoiceButton(const clsCompBaseUI& ui) {
  const Ref<Button> button = &ui.Comp<Button>("BtnChat"_n);
  const Ref<Node> tips = &ui.Comp("ChatTips"_n);
  const Ref<Label> hint = &ui.Comp<Label>("ChatTipsLabel"_n);
  if (teamService().GetMemberUids().empty()) return;
  ChooseTeamChannel();
  button->SetVisible(global().EnableVoiceMsg);
  button->SetReleaseAnywhere(true);
  button->On(UiEvent::OnLButtonDown, [tips] { StartRecording(tips); });
  button->On(UiEvent::OnLButtonUp, [button, tips](const Touch& touch) {
    EndRecording(tips, button->IsPositionInside(touch.x, touch.y));
  });
  button->On(UiEvent::OnMouseMove, [button, hint](const Touch& touch) {
    const bool isInside = button->IsPositionInside(touch.x, touch.y);
    hint->SetText(isInside ? "#t2手指上划取消发送" : "#t2松开手指取消发送");
  });
}
