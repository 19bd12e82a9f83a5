#pragma once

#include "host/hostObject.h"

class App;
class Files;

// The 3-D world: its ground, its walk grid and what stands in it.
class World {
 public:
  World(App& app, Files& files, Sweep& sweep) : m_App(app), m_Files(files), m_Sweep(sweep) {}

 private:
  [[maybe_unused]] App& m_App;
  [[maybe_unused]] Files& m_Files;
  [[maybe_unused]] Sweep& m_Sweep;
};
