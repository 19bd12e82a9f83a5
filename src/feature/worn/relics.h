#pragma once

#include <map>

#include "base/module.h"

// What the server tells of the gene pieces that the hero wears, which players call relics.
class Relics : public Module {
 public:
  Relics();

  int GetGalaxyLevel(int galaxy) const;
  double GetPower() const { return told.power; }
  double GetDrawPrice() const { return told.drawPrice; }        // of a relic, in diamonds
  double GetDrawDiscount() const { return told.drawDiscount; }  // in percent of the usual price
  void ClearData() override { told = {}; }

 private:
  struct Told {
    std::map<int, int> galaxies;  // levels
    double power = 0, drawPrice = 0, drawDiscount = 100;
  } told;
};

Relics& relics();
