#include "combat/battle/frameTimeouts.h"

#include <cmath>
#include <utility>

#include "base/guarded.h"
#include "screen/scene/base3DScene.h"

int FrameTimeouts::SetTimeOut(double Frame, Closure<void()> Callback) {
  m_Timers.push_back(
      {++TIMER_IDX, std::ceil(m_Scene.GetTotalFrame() + Frame), std::move(Callback)});
  return TIMER_IDX;
}

void FrameTimeouts::RemoveTimeOut(int Uid) {
  for (Timeout& timeout : m_Timers) {
    if (timeout.Uid == Uid) timeout.Callback = nullptr;
  }
}

void FrameTimeouts::RemoveAllTimeOut() { m_Timers.clear(); }

// A callback may set, remove or clear timeouts. Those that it sets wait for a later step.
void FrameTimeouts::Fire() {
  const int newest = TIMER_IDX;
  for (std::size_t i = 0; i < m_Timers.size() && m_Timers[i].Uid <= newest; ++i) {
    if (!m_Timers[i].Callback || m_Timers[i].due > m_Scene.GetTotalFrame()) continue;
    Guarded(std::exchange(m_Timers[i].Callback, nullptr));
  }
  std::erase_if(m_Timers, [](const Timeout& timeout) { return !timeout.Callback; });
}
