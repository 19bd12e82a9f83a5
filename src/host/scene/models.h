#pragma once

#include "host/hostObject.h"

class App;
class Files;

// Models and effects: their looks, clips, sockets and hit volumes.
class Models {
 public:
  Models(App& app, Files& files, Sweep& sweep) : m_App(app), m_Files(files), m_Sweep(sweep) {}

  // For the frame.
  void Update(double) {}  // scaled ms, for what updates itself
  void FinishLoads() {}

 private:
  [[maybe_unused]] App& m_App;
  [[maybe_unused]] Files& m_Files;
  [[maybe_unused]] Sweep& m_Sweep;
};
