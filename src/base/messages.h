#pragma once

#include <optional>
#include <source_location>
#include <utility>
#include <vector>

#include "base/messageFields.h"
#include "base/module.h"
#include "core/closure.h"
#include "core/nameMap.h"
#include "core/value.h"

// Messages to the game server, by name. Nothing is awaited; without a connection they are dropped.
class clsForCaller : public Module {
 public:
  void Send(Name message, const Args& fields = {});  // fails unless they are as many as its row has
  bool Has(Name message) const;                      // the protocol description knows it
};

// Handlers of the game server's messages, by name. Whoever owns a message installs its handler,
// before the first connection; anybody may call one as if the message had arrived. With or without
// a handler a message is raised on UserHub() as an event of its name, with its fields.
class clsForMaker : public Module {
 public:
  using Handler = Closure<void(const Args&)>;

  struct Installed {
    Handler handler;
    std::source_location where;
    // None if it takes the fields as they come.
    std::optional<std::vector<fields::Takes>> parameters = {};
  };

  // A function or lambda with a parameter for each field, which the table check holds against the
  // message's row, or one that takes the fields as they come, as Args.
  template <class Function>
  void Install(Name message, Function handler,
               std::source_location where = std::source_location::current()) {
    if constexpr (std::is_invocable_v<Function, const Args&>) {
      Add(message, {handler, where});
    } else {
      using Parameters = fields::Parameters<Function>;
      Add(message, {[handler](const Args& values) { Parameters::Call(handler, values); }, where,
                    Parameters::Taken()});
    }
  }
  // A message that is only kept: a variable for each field, which lives as long as the client.
  template <class... Variables>
  void Keep(Name message, std::source_location where, Variables&... variables) {
    const auto keep = [&variables...](const Args& values) {
      std::size_t i = 0;
      (fields::Keep(variables, values[i++]), ...);
    };
    Add(message, {keep, where, fields::TakenBy<Variables...>()});
  }
  // For tests: the only way to a second handler.
  void Replace(Name message, Handler handler) {
    m_Handlers[message] = {std::move(handler), std::source_location::current()};
  }

  bool Has(Name message) const { return m_Handlers.Has(message); }
  const NameMap<Installed>& All() const { return m_Handlers; }
  void Complete() { m_IsComplete = true; }  // the connection calls none that is installed later
  void Call(Name message, const Args& fields = {});  // nothing without a handler

 private:
  void Add(Name message, Installed installed);

  NameMap<Installed> m_Handlers;
  bool m_IsComplete = false;
};

// Makes a function the handler of the message that it is named after.
#define INSTALL_HANDLER(message) for_maker().Install(#message, message)

// Keeps the fields of a message: KEEP(c_list_room, told.Rooms, std::ignore).
#define KEEP(message, ...) for_maker().Keep(#message, std::source_location::current(), __VA_ARGS__)

// The way of the game server's messages from the connection to their handlers. Whoever owns the
// connection derives from it.
class ServerMessages : public Module {
 public:
  // For each message that arrives, and for one of nobody's, which is neither raised nor held back.
  void Deliver(Name message, const Args& fields);
  void DeliverUnhandled(Name message, const Args& fields);
  // At once, connected or not.
  void Handle(Name message, const Args& fields);
  // The same for an answer of the local simulation, which gets just what the wire would bring.
  void HandleLocal(Name message, const Args& fields);

  // From Hold to Release the connection is not read, and a message that somebody may hear waits its
  // turn. Of several holders the last one counts.
  void Hold();
  void Release();
  // Hands over the message that has waited longest. False when there is none.
  bool Replay();

  // Reading the connection, in every frame.
  virtual void StartSocketTimer();
  void StopSocketTimer();

 protected:
  void ReplacePumpTimer();
  bool IsHeldBack() const;  // what arrives now has to wait

  virtual void Pump();
  virtual void RunArrived(Name message, const Args& fields) { RunHandler(message, fields); }
  // Follows each message that has been handled: a request may wait for it.
  virtual void RecievePto(Name /*message*/, const Args& /*fields*/) {}

  static void RunHandler(Name message, const Args& fields);

 private:
  void OnFrame();

  int m_PumpTimer = 0;
  int m_Holders = 0;
};

// It only ends the wait of a request, if that.
bool IsNobodys(Name message);

// One line of the log, unless the message is too frequent for that. Credentials stay out of it.
void LogMessage(Name message, const Args& fields, bool isHandled = true);

clsForCaller& for_caller();
clsForMaker& for_maker();
ServerMessages& serverMessages();
