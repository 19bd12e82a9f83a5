#pragma once

#include <string>
#include <vector>

#include "core/closure.h"
#include "feature/growth/growthStep.h"
#include "record/item/bag.h"

class clsCompBaseUI;

// What the buttons do by which something grows.

// Sends a request whose answer is its name with "c_".
Closure<void()> Asks(Name request, std::vector<Value> fields);
// For a button that pays anew each time: the second press of a double tap is not meant.
Closure<void()> OncePerDoubleTap(clsCompBaseUI& view, Closure<void()> act);
constexpr int kFineQuality = 4;  // purple
// Lets the player confirm it if one of these is lost by it that he would miss: something grown, or
// from that quality on. The question ends with what is named, as "确定分解".
Closure<void()> AsksBeforeLoss(const Bag::Items& lost, const std::string& question,
                               Closure<void()> act, int quality = kFineQuality);
// The answer to a rebirth: what was spent on an item comes back, and so does the plain item.
void GiveBack(double Uid, const Rewards& List);

bool CanRaise(const GrowthStep& step);  // nothing bars it, and its price is there
// A button that does a step. Until that can be done it is grey, and a tap tells what is lacking.
void OfferStep(const clsCompBaseUI& view, Name button, const GrowthStep& step, Closure<void()> act);
// What a step takes, in the widgets of `raising` (shared/frames): the price beside what one has,
// what bars it, and its button. After the last one the button is gone, and a wreath is there if the
// layout has one.
void ShowStep(const clsCompBaseUI& page, const GrowthStep& step, Closure<void()> raise);
