#include "base/messages.h"

#include <algorithm>
#include <string>
#include <utility>

#include "base/callout.h"
#include "base/client.h"
#include "base/const.h"
#include "base/global.h"

namespace {

// Too frequent for the log.
bool IsQuiet(Name message) {
  static const Name kQuiet[] = {"c_debug_draw_pos", "c_move_to_pos", "c_ping",
                                "c_receive_ping_time", "c_sync_fightercmd"};
  return std::ranges::find(kQuiet, message) != std::end(kQuiet);
}

void LogMessage(std::string line, Name message, const Args& fields) {
  // Its field lets anybody take over the session.
  if (message != "c_login_checkstr"_n) {
    for (const Value& field : fields) line += '\t' + field.ToText();
  }
  host().app.Log(line);
}

}  // namespace

clsForCaller& for_caller() { return Client::Current().Get<clsForCaller>(); }
clsForMaker& for_maker() { return Client::Current().Get<clsForMaker>(); }
ServerMessages& serverMessages() { return Client::Current().Get<ServerMessages>(); }

void clsForCaller::Send(Name message, const Args& fields) { host().link.Send(message, fields); }

void clsForMaker::Call(Name message, const Args& fields) {
  const Handler* handler = m_Handlers.Find(message);
  if (!handler) return;
  const Handler call = *handler;  // it may install others
  call(fields);
}

void ServerMessages::Deliver(Name message, const Args& fields) {
  if (!global().IsConnected) return;
  const bool hasHandler = for_maker().Has(message);
  auto& waiting = global().ProtocolCallBackWaittingList;
  if (hasHandler && (global().ProtocolCallBackWaitting || !waiting.empty())) {
    waiting.push_back({message, {fields.begin(), fields.end()}});
    return;
  }
  if (!IsQuiet(message)) {
    LogMessage(hasHandler ? '[' + message.Str() + ']' : '{' + message.Str() + '}', message, fields);
  }
  for_maker().Call(message, fields);
  RecievePto(message);
}

bool ServerMessages::Replay() {
  auto& waiting = global().ProtocolCallBackWaittingList;
  if (waiting.empty()) return false;
  const WaitingProtocol message = std::move(waiting.front());
  waiting.pop_front();
  LogMessage('[' + message.name.Str() + ']', message.name, Args(message.fields));
  for_maker().Call(message.name, Args(message.fields));
  RecievePto(message.name);
  return true;
}

void ServerMessages::Hold() {
  ++m_Holders;
  StopSocketTimer();
  global().ProtocolCallBackWaitting = true;
}

void ServerMessages::Release() {
  if (--m_Holders > 0) return;
  StartSocketTimer();
  global().ProtocolCallBackWaitting = false;
}

void ServerMessages::StartSocketTimer() {
  StopSocketTimer();
  m_PumpTimer = callout().Call(Const::FPS_TIME, true, [this] { OnFrame(); });
  global().STOP_STARTWAIT_OUTTIME = false;
  host().app.Log("--------------StartSocketTimer");
}

void ServerMessages::StopSocketTimer() {
  if (m_PumpTimer) {
    callout().Remove(std::exchange(m_PumpTimer, 0));
    host().app.Log("------------StopSocketTimer");
  }
  global().STOP_STARTWAIT_OUTTIME = true;
}

void ServerMessages::OnFrame() {
  // What a loading screen has left that went before its time.
  while (!global().ProtocolCallBackWaitting && Replay()) {
  }
  host().link.Pump();
}
