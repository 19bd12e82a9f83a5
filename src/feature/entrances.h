#pragma once

#include <source_location>
#include <vector>

#include "base/module.h"
#include "core/closure.h"
#include "core/name.h"

class clsCompBaseUI;

// A button of the city's screen that shows only while there is something behind it.
struct Entrance {
  Name button;
  std::vector<Name> news;  // after which the city looks again
  Closure<bool()> runs;
  Closure<void(clsCompBaseUI& city, bool isShown)> adorn;
  std::source_location where;  // by which the city's subscriptions differ
};

// What features offer, for the city, which comes later.
class Entrances : public Module {
 public:
  std::vector<Entrance> all;
};

// The city looks again after this news, and also when a day begins, a feature opens or the server
// tells what runs. `adorn` then changes what else belongs to the button.
void OfferEntrance(Name button, std::vector<Name> news, Closure<bool()> runs,
                   Closure<void(clsCompBaseUI& city, bool isShown)> adorn = {},
                   std::source_location where = std::source_location::current());

// What turns and glitters on a button, in place of what did before.
void AdornEntrance(const clsCompBaseUI& city, Name node, int flash, Name caption = {});
