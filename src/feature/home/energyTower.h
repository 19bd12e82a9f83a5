#pragma once

#include <string>

#include "core/value.h"

class clsCompBaseUI;

// The energy tower of the home town, as the server has told it. It makes scrolls, and raises what
// is won of energy.
class EnergyTower {
 public:
  EnergyTower();
  void Update(const Value& EnergyInfo);
  std::string State() const;  // in a few words
  double TimeLeft() const;    // until its scrolls are made; 0 if none are in the making
  void Open(clsCompBaseUI& homeTown);
  void ClearData() { told = {}; }

 private:
  void UpdateEnergyLv(int EnergyLevel, double EnergyExp);
  void UpdatePylonMakeStatus(int ItemId = 0, int Count = 0, double LeftTime = 0);

  void Show(clsCompBaseUI& frame) const;
  void ShowEnergy(const clsCompBaseUI& frame) const;
  std::string StateOf(int scroll) const;

  struct Told {
    int EnergyLevel = 1;
    double EnergyExp = 0;
    int ItemId = 0, Count = 0;  // the scrolls in the making, if any
    double end = 0;             // of that, as server time
  } told;
};
