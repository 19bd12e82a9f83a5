#include "base/messages.h"

#include <algorithm>

#include "base/callout.h"
#include "base/client.h"
#include "base/const.h"
#include "base/global.h"
#include "base/userHub.h"
#include "core/text.h"

namespace {

bool IsHidden(Name message) {
  static const Name kHidden[] = {
      "c_debug_draw_pos",  "c_move_to_pos",     "c_ping",        "c_receive_ping_time",
      "c_sync_fightercmd", "s_lua_error",       "s_move_to_pos", "s_ping",
      "s_send_ping_time",  "s_sync_fightercmd", "s_sync_pos"};
  return std::ranges::find(kHidden, message) != std::end(kHidden);
}

// The password, the check string, and the connect string with the channel's token in it.
bool IsSecret(Name message, std::size_t field) {
  static const std::pair<Name, std::size_t> kSecrets[] = {{"s_login_account_enter", 1},
                                                          {"c_login_checkstr", 0},
                                                          {"s_login_version", 2},
                                                          {"s_login_reconnect", 3}};
  return std::ranges::find(kSecrets, std::pair(message, field)) != std::end(kSecrets);
}

// Of a list only the beginning: a message may carry a whole bag.
void AddField(PoolString& line, const Value& field, std::size_t end) {
  if (!field.IsTable()) {
    line += field.ToText();
    return;
  }
  line += '{';
  double place = 0;
  for (const auto& [key, value] : field) {
    if (line.size() >= end) {
      line += "...";
      break;
    }
    if (place > 0) line += ", ";
    if (key != ++place) line += key.ToText() + " = ";
    AddField(line, value, end);
  }
  line += '}';
}

}  // namespace

clsForCaller& for_caller() { return Client::Current().Get<clsForCaller>(); }
clsForMaker& for_maker() { return Client::Current().Get<clsForMaker>(); }
ServerMessages& serverMessages() { return Client::Current().Get<ServerMessages>(); }

bool IsNobodys(Name message) {
  static const Name kNobodys[] = {"c_lack_money", "c_ping", "c_task_sync_info"};
  return std::ranges::find(kNobodys, message) != std::end(kNobodys);
}

void LogMessage(Name message, const Args& fields, bool isHandled) {
  constexpr std::size_t kMost = 200;  // of one field
  if (IsHidden(message)) return;
  PoolString line(isHandled ? "[" : "{");
  line.append(message.Text()) += isHandled ? ']' : '}';
  for (std::size_t i = 0; i < fields.Count(); ++i) {
    if (IsSecret(message, i)) continue;
    line += '\t';
    AddField(line, fields[i], line.size() + kMost);
  }
  host().app.Log(line);
}

void clsForCaller::Send(Name message, const Args& fields) {
  host().link.ExpectAllFields(message, fields);
  host().link.Send(message, fields);
}

bool clsForCaller::Has(Name message) const { return host().link.CanSend(message); }

void clsForMaker::Add(Name message, Installed installed) {
  if (const Installed* const other = m_Handlers.Find(message)) {
    Fail(text::Format("%s has a handler already, at %s:%d",
                      {message, other->where.file_name(), other->where.line()}),
         installed.where);
  }
  if (m_IsComplete) return;
  m_Handlers[message] = std::move(installed);
}

void clsForMaker::Call(Name message, const Args& fields) {
  if (const Installed* installed = m_Handlers.Find(message)) installed->handler(fields);
}

void ServerMessages::Deliver(Name message, const Args& fields) {
  if (IsHeldBack()) {
    global().ProtocolCallBackWaittingList.push_back({message, {fields.begin(), fields.end()}});
    return;
  }
  LogMessage(message, fields, for_maker().Has(message));
  RunArrived(message, fields);
  RecievePto(message, fields);
}

void ServerMessages::DeliverUnhandled(Name message, const Args& fields) {
  LogMessage(message, fields, false);
  RecievePto(message, fields);
}

void ServerMessages::Handle(Name message, const Args& fields) {
  LogMessage(message, fields, for_maker().Has(message));
  RunHandler(message, fields);
  RecievePto(message, fields);
}

void ServerMessages::HandleLocal(Name message, const Args& fields) {
  host().link.ExpectAllFields(message, fields);
  Handle(message, Args(host().link.AsArrived(message, fields)));
}

// A handler that fails must not leave its request waiting.
void ServerMessages::RunHandler(Name message, const Args& fields) {
  global().profiler.Run(message.Text().data(), [&] {
    host().app.Guard([&] { for_maker().Call(message, fields); });
    UserHub().DispatchEvent(message, fields);
  });
}

bool ServerMessages::IsHeldBack() const {
  return global().ProtocolCallBackWaitting || !global().ProtocolCallBackWaittingList.empty();
}

bool ServerMessages::Replay() {
  auto& waiting = global().ProtocolCallBackWaittingList;
  if (waiting.empty()) return false;
  const WaitingProtocol message = std::move(waiting.front());
  waiting.pop_front();
  Handle(message.name, Args(message.fields));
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
  ReplacePumpTimer();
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

void ServerMessages::ReplacePumpTimer() {
  callout().Remove(m_PumpTimer);
  m_PumpTimer = callout().Call(Const::FPS_TIME, true, [this] { OnFrame(); });
}

void ServerMessages::OnFrame() {
  // What a loading screen has left that went before its time.
  while (!global().ProtocolCallBackWaitting && Replay()) {
  }
  Pump();
}

void ServerMessages::Pump() { host().link.Pump(); }
