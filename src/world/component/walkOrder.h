#pragma once

#include <functional>
#include <optional>

// How to walk to a point. Of the three callbacks at most one is called, once.
//   MoveToPos(point, {.CallBack = talk, .CutPixel = 200})
struct WalkOrder {
  std::function<void()> CallBack;  // has arrived
  bool IsRun = false;
  std::optional<double> CutPixel;  // near enough
  std::function<void()> CancelCallback;
  std::function<void()> FailedCallback;  // there is no way
};
