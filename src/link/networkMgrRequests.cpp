// Blocking requests: one waits under the overlay, the others wait their turn.

#include <algorithm>

#include "base/client.h"
#include "base/global.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "core/text.h"
#include "link/networkMgr.h"
#include "link/vm.h"
#include "screen/scene/services.h"
#include "screen/view/blockWait.h"

namespace {

bool IsErrorReply(Name message) {
  return message == "c_feedback_message"_n || message == "c_lack_money"_n;
}

// What runs across the screen is told to everybody, and answers nobody.
bool IsNews(Name message, const Args& fields) {
  constexpr int kMarquee = 5, kChatAndMarquee = 8;
  if (message != "c_feedback_message"_n) return false;
  const Value style = ALLSETTING("FEEDBACK_CFG"_n)[fields[0]]["Style"_n];
  return style == kMarquee || style == kChatAndMarquee;
}

}  // namespace

void NetworkMgr::SendPto(Name SendPtoName, std::vector<Name> RecievePtoNameList,
                         PtoCallback RecieveCallback, std::vector<Value> fields) {
  Request request{SendPtoName, std::move(RecievePtoNameList), std::move(RecieveCallback),
                  std::move(fields)};
  if (m_Running) return m_PtoQueue.push_back(std::move(request));
  Begin(std::move(request));
}

void NetworkMgr::Begin(Request request) {
  Global& state = global();
  std::string replies;
  for (const Name reply : request.replies) replies += (replies.empty() ? "" : ",") + reply.Str();
  host().app.Log(
      text::Format("Helper:SendPto[%s], 等待下列协议中的任意一条返回:%s", {request.name, replies}));
  m_SendPtoStr = text::Format("SendPto[%s],wait[%s]", {request.name, replies});
  state.BlockWaitting = BLOCKWAIT_ING;
  if (state.TestBlock && for_caller().Has(request.name)) state.DoTestBlock = true;
  m_Running = std::move(request);

  if (!state.InstBlockWait) return SendRunning();
  state.InstBlockWait->StartWait([] { return global().BlockWaitting != BLOCKWAIT_ING; },
                                 [this] { FinishRunning(); }, [this] { SendRunning(); });
}

void NetworkMgr::SendRunning() {
  if (!m_Running) return;
  // The player tries again, but the server has the first one, and would take the price twice.
  const bool isKnown = m_Running->isSent && m_State == State::Up;
  if (isKnown && UserHub().HEROUID && !MayRepeatRunning()) return;
  m_Running->isSent = m_State == State::Up;
  const Name name = m_Running->name;
  const std::vector<Value> fields = m_Running->fields;  // a local answer ends the request at once
  // Every stage waits for its attributes, a local one too, which no server knows of.
  if (name == "s_get_sync_attr"_n) return vm::RPC(name, Args(fields));
  if (m_State == State::Lost) return TellGivenUp();
  // A server that has yet to greet would not hear it.
  if (m_State != State::Greeting && for_caller().Has(name)) {
    for_caller().Send(name, Args(fields));
  }
}

void NetworkMgr::RecievePto(Name PtoName, const Args& fields) {
  if (!m_Running || IsNews(PtoName, fields)) return;
  const bool isAwaited = std::ranges::count(m_Running->replies, PtoName) > 0;
  if (!isAwaited && !IsErrorReply(PtoName)) return;
  if (isAwaited) host().app.Log("收到协议\t" + PtoName.Str());
  Global& state = global();
  state.BlockWaitting = IsErrorReply(PtoName) ? BLOCKWAIT_ERR : BLOCKWAIT_OK;
  if (state.InstBlockWait) state.InstBlockWait->CheckRecieve();
  // One that began before there was an overlay.
  if (m_Running && state.BlockWaitting != BLOCKWAIT_ING) FinishRunning();
}

void NetworkMgr::FinishRunning() {
  const PtoCallback callback = std::exchange(m_Running, {})->callback;
  const auto& follow = global().BlockWaitting == BLOCKWAIT_OK ? callback.OnOk : callback.OnErr;
  host().app.Guard([this] { SendPtoFromQueue(); });
  if (follow) host().app.Guard(follow);
}

void NetworkMgr::SendPtoFromQueue() {
  if (m_PtoQueue.empty()) return guide().CheckGuide(true);
  Request next = std::move(m_PtoQueue.front());
  m_PtoQueue.pop_front();
  Begin(std::move(next));
}

void NetworkMgr::ResetPtoQueue() {
  if (global().InstBlockWait) global().InstBlockWait->DisappearAni();
  global().BlockWaitting = BLOCKWAIT_OK;
  m_Running.reset();
  m_PtoQueue.clear();
}
