#pragma once

#include <functional>

#include "base/module.h"
#include "core/nameMap.h"
#include "core/value.h"

// Messages to the game server, by name. Nothing is awaited; without a connection they are dropped.
class clsForCaller : public Module {
 public:
  void Send(Name message, const Args& fields = {});
};

// Handlers of the game server's messages, by name. The rooms that own a message install its
// handler; anybody may call one as if the message had arrived.
class clsForMaker : public Module {
 public:
  using Handler = std::function<void(const Args&)>;

  void Install(Name message, Handler handler) { m_Handlers[message] = std::move(handler); }
  bool Has(Name message) const { return m_Handlers.Has(message); }
  void Call(Name message, const Args& fields = {});  // nothing without a handler

 private:
  NameMap<Handler> m_Handlers;
};

// The way of the game server's messages from the connection to their handlers. Whoever owns the
// connection derives from it.
class ServerMessages : public Module {
 public:
  void Deliver(Name message, const Args& fields);  // for each one that arrives

  // From Hold to Release the connection is not read, and a message that has a handler waits its
  // turn. Of several holders the last one counts.
  void Hold();
  void Release();
  // Hands over the message that has waited longest. False when there is none.
  bool Replay();

  // Reading the connection, in every frame.
  virtual void StartSocketTimer();
  virtual void StopSocketTimer();

 protected:
  // Follows each message that has been handled: a request may wait for it.
  virtual void RecievePto(Name /*message*/) {}

 private:
  void OnFrame();

  int m_PumpTimer = 0;
  int m_Holders = 0;
};

clsForCaller& for_caller();
clsForMaker& for_maker();
ServerMessages& serverMessages();
