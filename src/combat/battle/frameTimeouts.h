#pragma once

#include <vector>

#include "core/closure.h"

class clsBase3DScene;

// Calls that wait for a number of the scene's steps: slow motion stretches them, a pause holds
// them, and they end with the battle.
class FrameTimeouts {
 public:
  explicit FrameTimeouts(const clsBase3DScene& scene) : m_Scene(scene) {}

  // Runs near the end of the step that is `Frame` ahead, rounded up; if that is past, of the next
  // one. Gives a uid that is never used again.
  int SetTimeOut(double Frame, Closure<void()> Callback);
  void RemoveTimeOut(int Uid);
  void RemoveAllTimeOut();

  void Fire();  // those that are due, in the order in which they were set

 private:
  struct Timeout {
    int Uid;
    double due;
    Closure<void()> Callback;  // empty once it has fired or was removed
  };

  const clsBase3DScene& m_Scene;
  std::vector<Timeout> m_Timers;
  int TIMER_IDX = 1;
};
