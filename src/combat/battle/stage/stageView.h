#pragma once

#include "base/keyedTimers.h"
#include "base/module.h"

// Offers the view of the stages, with their stars, and a button that starts one. Its pages are the
// city's main line and the elite stages, "精英". It is given a stage's id, or 0 and the name of a
// page, which then opens on the first stage that is yet to be cleared.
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
