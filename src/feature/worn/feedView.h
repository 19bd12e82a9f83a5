#pragma once

#include <set>
#include <string>
#include <vector>

#include "record/item/bag.h"

class clsCompBaseUI;

// An item that grows by eating others, in the layout "weapon/feed".
struct Feeding {
  struct Food {
    Ref<clsItemData> item;
    std::string name, gain;
    double exp = 0;
    bool isMissed = true;  // the player confirms it if it is fine or has grown
  };

  double uid = 0;
  Name request;  // takes its uid and a list of theirs
  std::string name, gain;
  double exp = 0, needed = 0;
  std::vector<Food> food;
  std::string barrier;  // why it can't eat
  std::string hint;     // while nothing is chosen
};
// `chosen` are the uids of what the player has marked; after each mark it is shown again.
void ShowFeeding(clsCompBaseUI& frame, const Feeding& feeding, std::set<double>& chosen,
                 const Closure<void()>& showAgain);
