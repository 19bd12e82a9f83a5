#pragma once

#include <optional>

#include "core/closure.h"

// How to walk to a point. Of the three callbacks at most one is called, once.
//   MoveToPos(point, {.CallBack = talk, .CutPixel = 200})
struct WalkOrder {
  Closure<void()> CallBack;  // has arrived
  bool IsRun = false;
  std::optional<double> CutPixel;  // near enough
  Closure<void()> CancelCallback;
  Closure<void()> FailedCallback;  // there is no way
};
