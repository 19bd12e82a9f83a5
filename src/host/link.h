#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/closure.h"
#include "core/nameMap.h"
#include "core/value.h"
#include "host/linkFormat.h"
#include "host/linkWire.h"

class App;

// The link between the game and its server: named messages both ways, in formats that both ends
// register alike. Names with "s_" go to the server, all others come from it.
class Link {
 public:
  enum class Side { Client, Server };
  using Hook = Closure<void(const Args&)>;  // arguments in field order
  using OnConnect = Closure<void(const std::string& address, int port)>;
  using OnLost = Closure<void()>;

  explicit Link(App& app, Side side = Side::Client);
  Link(const Link&) = delete;
  Link& operator=(const Link&) = delete;

  // A field is a list: its name, its type ("byte", "number", "string" or a record, which may be
  // registered later) and, for a list of any length, the count 0.
  void RegisterRecord(Name name, const Table& fields);
  // Gives the sender of a message that goes out from this side; its hook runs in each send. The
  // hook of any other message runs once per arrival. A merged message carries whole frames in its
  // one text; each is delivered under its own name instead.
  Hook RegisterMessage(Name name, const Table& fields, Hook hook, bool merged = false);
  std::uint32_t CheckNumber() const;  // tells descriptions apart

  void SetCallbacks(OnConnect onConnect, OnLost onLost);
  // Replaces the connection or attempt there is; nothing of the old one is reported any more. A
  // failed attempt counts as lost.
  void Connect(const std::string& address, int port);
  void Open(std::shared_ptr<Wire> wire);  // for a server: a client that has come
  // Drops what has not been read. A live link reports its loss at the next pump.
  void Close();

  bool CanSend(Name message) const;  // it is registered and goes out from this side
  // Missing arguments go as 0, "" or an empty list. Dropped while the link is down.
  void Send(Name message, const Args& args);
  // Both take a message that is not registered as it is.
  void ExpectAllFields(Name message, const Args& args) const;          // else it fails
  std::vector<Value> AsArrived(Name message, const Args& args) const;  // at the other end
  // The only place where messages and the link's own events arrive: all that is there, in order.
  void Pump();

  // How Connect finds its way: sockets, encrypted outside this machine, unless set otherwise.
  void SetDial(Dial dial) { m_Dial = std::move(dial); }

 private:
  struct Message;

  void Receive();
  bool Deliver(std::string_view& bytes, bool insideMerged);
  bool Break(std::string_view message, std::string_view reason);
  void TellLost();

  App& m_App;
  Side m_Side;
  Dial m_Dial;
  LinkFormat::Records m_Records;
  NameMap<std::shared_ptr<const Message>> m_Messages;  // the wire names them by their place here
  OnConnect m_OnConnect;
  OnLost m_OnLost;

  std::string m_Address;
  int m_Port = 0;
  std::shared_ptr<Wire> m_Wire;
  bool m_Up = false;       // onConnect has run, onLost has not
  bool m_LossDue = false;  // at the next pump
  bool m_Pumping = false;

  std::string m_Arrived;
  std::vector<Value> m_Args;  // of the message being delivered
  std::string m_Frame;        // the message being sent
};
