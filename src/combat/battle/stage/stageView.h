#pragma once

#include "base/keyedTimers.h"
#include "base/module.h"

// Offers the view of the stages that the server has listed, with their stars, and a button that
// starts one. It opens on the stage whose id it is given, else on the first that is yet to be
// cleared.
void OfferStageView();

// Opens that view when the hero walks into a portal of the main city.
class CityGate : public Module {
 public:
  CityGate();

 private:
  void Watch();

  KeyedTimers m_Timers;
  bool m_WasOutside = false;
};
