#pragma once

#include <string>

#include "base/keyedTimers.h"
#include "base/module.h"

struct StageRow;

// Offers the windows that list stages, with their stars, and a button that starts one: StageView
// for those of the city's main line and the elite ones, "精英", and one for each further line. They
// are given a stage's id, or 0 and the name of a page, which then opens on the first stage that is
// yet to be cleared. With a third value the hero comes back from that stage, which he had not won
// before, and may go on.
void OfferStageViews();
void ShowStage(int StageId);  // in its window
std::string NumberOf(const StageRow& stage);  // "1-2" of "1-2 果园之围"; of others the whole name
// What a closed one waits for: the level of its line first.
std::string WayToOpen(const StageRow& stage);

// Opens that view when the hero walks into a portal of the main city.
class CityGate : public Module {
 public:
  CityGate();

 private:
  void Watch();

  KeyedTimers m_Timers;
  bool m_WasOutside = false;
};
