#pragma once

#include <memory>
#include <string>

#include "host/linkWire.h"

class App;

// Connections over TCP: encrypted, with a checked certificate, unless the address is this machine
// itself or `allowPlain` is set. A failed attempt tells its reason in the log.
Dial DialSockets(App& app, bool allowPlain = false);

// By its text: what a name server answers is no reason to trust an unencrypted connection.
bool IsThisMachine(const std::string& address);

// For a server on this machine: takes the connections that come from this machine, unencrypted.
class WireListener {
 public:
  explicit WireListener(App& app, int port = 0);  // 0 = any free port; throws when it is taken
  ~WireListener();

  int Port() const;
  std::shared_ptr<Wire> Accept();  // none when nobody waits

 private:
  struct Socket;
  std::unique_ptr<Socket> m_Socket;
};
