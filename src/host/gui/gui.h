#pragma once

#include "host/hostObject.h"
#include "host/input.h"

class App;

// The widget tree.
class Gui {
 public:
  Gui(App& app, Sweep& sweep) : m_App(app), m_Sweep(sweep) {}

  // For the frame.
  void Dispatch(const Event&) {}
  void Update(int) {}

 private:
  [[maybe_unused]] App& m_App;
  [[maybe_unused]] Sweep& m_Sweep;
};
