#pragma once

#include "core/value.h"

class App;

// The wire to the game server.
class Link {
 public:
  explicit Link(App& app) : m_App(app) {}

  // Dropped while the link is down.
  void Send(Name, const Args&) {}

 private:
  [[maybe_unused]] App& m_App;
};
