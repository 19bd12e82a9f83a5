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

clsForCaller& for_caller();
clsForMaker& for_maker();
