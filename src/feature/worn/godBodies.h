#pragma once

#include "base/module.h"

// What the server tells of the god bodies that the hero wears.
class GodBodies : public Module {
 public:
  GodBodies();

  double GetPower() const { return told.power; }
  void ClearData() override { told = {}; }

 private:
  struct Told {
    double power = 0;
  } told;
};

GodBodies& godBodies();
