#include "screen/view/blockWait.h"

#include <utility>

#include "base/client.h"
#include "base/global.h"
#include "base/messages.h"

namespace {

constexpr double kPatience = 1;  // seconds until the player is told to wait
constexpr double kTimeOut = 15;  // seconds until the player may decide

}  // namespace

void clsBlockWait::OnCreate() {
  clsCompBaseUI::OnCreate("common/blockWait", true, true);
  m_Kept = Hold<Node>(GetUiParent());
  // Only the player sends a request again: the server may have got the first one.
  Comp("BtnRetry"_n).On(UiEvent::OnLButtonUp, [this] {
    Show("Waiting"_n, true);
    StartTimeOut();
    m_Request.send();
  });
  Comp("BtnLeave"_n).On(UiEvent::OnLButtonUp, [] {
    for_maker().Call("c_close_connection", {"已注销"});
  });
}

void clsBlockWait::StartWait(Closure<bool()> IsDone, Closure<void()> OnDone, Closure<void()> Send) {
  m_Request = {std::move(IsDone), std::move(OnDone), std::move(Send)};
  SetVisible(true);
  Show("Waiting"_n, false);
  RemoveTimer("Patience"_n);
  CreateTimer("Patience"_n, kPatience, false, [this] { Show("Waiting"_n, true); });
  StartTimeOut();
  m_Request.send();
  CheckRecieve();
}

void clsBlockWait::CheckRecieve() {
  if (!m_Request.isDone || !m_Request.isDone()) return;
  const Closure<void()> onDone = std::move(m_Request.onDone);
  DisappearAni();
  onDone();  // may start the next request
}

void clsBlockWait::StartTimeOut() {
  Show("Question"_n, false);
  RemoveTimer("TimeOut"_n);
  if (!m_Request.isDone) return;
  CreateTimer("TimeOut"_n, kTimeOut, false, [this] {
    if (global().STOP_STARTWAIT_OUTTIME) return;  // counted anew when messages flow again
    SetVisible(true);
    Show("Waiting"_n, false);
    Show("Question"_n, true);
  });
}

void clsBlockWait::DisappearAni() {
  m_Request = {};
  ClearAllTimer();
  SetVisible(false);
}
