#pragma once

#include <string>
#include <vector>

#include "core/closure.h"
#include "feature/growth/growthStep.h"
#include "host/gui/node.h"
#include "record/item/bag.h"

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
    std::vector<int> badges = {};  // that call there
    std::string feature = {};      // that has to be open, if any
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

// Sends a request whose answer is its name with "c_".
Closure<void()> Asks(Name request, std::vector<Value> fields);
// For a button that pays anew each time: the second press of a double tap is not meant.
Closure<void()> OncePerDoubleTap(clsCompBaseUI& view, Closure<void()> act);
constexpr int kFineQuality = 4;  // purple
// Lets the player confirm it if one of these is lost by it that he would miss: something grown, or
// from that quality on. The question ends with what is named, as "确定分解".
Closure<void()> AsksBeforeLoss(const Bag::Items& lost, const std::string& question,
                               Closure<void()> act, int quality = kFineQuality);

bool CanRaise(const GrowthStep& step);  // nothing bars it, and its price is there
// What a step takes, in the widgets of `raising` (shared/frames): the price beside what one has,
// what bars it, and the button, which is dark until nothing does.
void ShowStep(const clsCompBaseUI& page, const GrowthStep& step, Closure<void()> raise);
