#pragma once

#include <string>

#include "base/module.h"
#include "core/value.h"

class clsCompBaseUI;

// A friend's home town, as the server has shown it to the hero.
class HomeVisits : public Module {
 public:
  HomeVisits();
  void Show(clsCompBaseUI& view) const;  // in the window of the own one
  void ClearData() override { told = {}; }

 private:
  struct Told {
    Value uid;
    std::string Name;
    Table Buildings;
    int Event = 0;  // that waits for him
  } told;
};

HomeVisits& homeVisits();

// In the card of a building: what stands there at its "Stage", which is 0 before it is built.
void ShowHouse(const clsCompBaseUI& card, const Value& record);
void OfferVisit(const clsCompBaseUI& page, Name button, const Value& player);  // if it is a friend
