#pragma once

#include <algorithm>

// Further tries of a day, which somebody has paid for. Those that he has left at its end go over to
// the next one. A struct for `OfToday` has them as its base, with `bought` and `kept` in its LASTS,
// and tells by `Left()` how many tries there are in all: those that cost nothing are used first.
struct BoughtTries {
  int Further() const { return bought + kept; }

  template <class Day>
  void TakeOver(Day& last) {
    TakeOver(last, last.Left());
  }
  // The last day has them no more: a clock that was wrong may lead back to it.
  void TakeOver(BoughtTries& last, int left) {
    const int unused = std::max(std::min(left, last.Further()), 0);
    kept += unused;
    last.kept -= unused;
  }
  void UseUp() { kept = -bought; }

  int bought = 0;  // on that day: the next one costs more
  int kept = 0;    // from before; below 0 if some of the day's own have gone over, or are used up
};
