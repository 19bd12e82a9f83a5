/*
 * Runs queued steps one at a time. Adding or ending a step asks PopupView for a run, which comes
 * later through RunNext; that takes the front step and holds the turn until EndPopupView. For
 * frames AwaitEnd gives the turn back once the frame has left the tree.
 */
#include "screen/view/popupMgr.h"

#include <utility>

#include "base/callout.h"
#include "base/client.h"
#include "base/global.h"
#include "screen/scene/sceneKinds.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"
#include "screen/widget/comp2D.h"

PopupMgr& popupMgr() { return Client::Current().Get<PopupMgr>(); }

void PopupMgr::AddFrame(OpenFrame open) {
  AddPopup([this, open] { AwaitEnd(open()); });
}

void PopupMgr::AddFirstFrame(OpenFrame open) {
  AddFirstPopup([this, open] { AwaitEnd(open()); });
}

void PopupMgr::AwaitEnd(const Ref<clsComp2D>& frame) {
  constexpr double kLookSeconds = 0.1;
  m_Watch = 0;
  if (!frame || !frame->GetUiParent() || !frame->GetUiParent()->IsInTree()) return EndPopupView();
  m_Watch = callout().Call(kLookSeconds, false, [this, frame] { AwaitEnd(frame); });
}

void PopupMgr::AddPopup(Step step) {
  m_Steps.push_back(std::move(step));
  PopupView();
}

void PopupMgr::AddFirstPopup(Step step) {
  m_Steps.push_front(std::move(step));
  PopupView();
}

void PopupMgr::EndPopupView() {
  m_IsShowing = false;
  PopupView();
  guide().LookAgain();
}

// Never at once: whoever calls may be in the middle of opening or closing a view.
void PopupMgr::PopupView() {
  // However many calls come in, one run at most is pending.
  if (m_Timer || m_Steps.empty()) return;
  m_Timer = callout().Call(0, false, [this] {
    m_Timer = 0;
    RunNext();
  });
}

// The end of a cut-scene asks again, as does the next scene.
bool PopupMgr::IsResting() {
  const Ref<clsCoreScene> scene = sceneMgr().GetCurScene();
  return !scene || scene->GetKind().isBattle || drama().IsPlaying();
}

bool PopupMgr::IsQuiet() const {
  return !m_IsShowing && m_Steps.empty() && !IsResting() && !global().ProtocolCallBackWaitting;
}

void PopupMgr::RunNext() {
  if (m_IsShowing || m_Steps.empty() || IsResting()) return;
  // Asks again for as long as the wait lasts, so the queue goes on by itself afterwards.
  if (global().ProtocolCallBackWaitting) return PopupView();  // a scene is loading
  // Taken out before it runs, since the step may itself add to the queue or clear it.
  const Step step = std::move(m_Steps.front());
  m_Steps.pop_front();
  m_IsShowing = true;
  guide().LookAgain();
  try {
    step();
  } catch (...) {
    EndPopupView();  // the others still have their turn
    throw;
  }
}

void PopupMgr::ClearUpPopup() {
  // A watch left over would end the turn of some later step.
  callout().Remove(std::exchange(m_Watch, 0));
  m_Steps.clear();
  m_IsShowing = false;
}
