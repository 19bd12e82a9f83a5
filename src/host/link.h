#pragma once

class App;

// The wire to the game server.
class Link {
 public:
  explicit Link(App& app) : m_App(app) {}

 private:
  [[maybe_unused]] App& m_App;
};
