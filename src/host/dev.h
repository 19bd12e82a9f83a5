#pragma once

class App;
class Sweep;

// Developer services of the desktop build.
class Dev {
 public:
  Dev(App& app, Sweep& sweep) : m_App(app), m_Sweep(sweep) {}

 private:
  [[maybe_unused]] App& m_App;
  [[maybe_unused]] Sweep& m_Sweep;
};
