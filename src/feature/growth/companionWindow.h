#pragma once

#include <string>
#include <vector>

#include "core/closure.h"
#include "host/gui/node.h"

class clsCompBaseUI;
class clsMercenaryData;

// A window about companions: who there is at the left, a tab for each page, and the page of the one
// who is chosen. It opens with a companion and the number of a page, either of which may be left
// out.
struct CompanionWindow {
  struct Page {
    std::string tab;
    std::string layout;  // a view of its own, so that the tutorial can point into it
    // Called anew whenever something has changed.
    Closure<void(clsCompBaseUI& page, clsMercenaryData& companion)> show;
    std::vector<int> badges = {};            // that call there
    std::string feature = {};                // that has to be open, if any
    Closure<void(int companion)> look = {};  // before it shows what is new there
  };
  std::vector<Page> pages;

  // Who has not joined yet stands behind the others, with this page. Without it they are not shown.
  std::string strangersLayout = {};
  Closure<void(clsCompBaseUI& page, int companion)> showStranger = {};
  std::vector<int> strangersBadges = {};
};
void OfferCompanionWindow(Name key, const std::string& title, const CompanionWindow& window);

// Where the companion is chosen in the one that is open, which brings him into sight.
Ref<Node> ButtonOfCompanion(int companion);
