#include "base/keyedTimers.h"

#include <utility>

#include "base/callout.h"
#include "base/global.h"

void KeyedTimers::Create(const Value& key, double seconds, bool loop, Closure<void()> func) {
  if (Has(key)) Fail("定时器已存在：" + key.ToText());
  m_Timers[key] = callout().Call(seconds, loop, [this, key, loop, func = std::move(func)] {
    if (!loop) m_Timers.erase(key);
    global().profiler.Run(func.TypeName(), func);
  });
}

void KeyedTimers::Remove(const Value& key) {
  const auto timer = m_Timers.find(key);
  if (timer == m_Timers.end()) return;
  callout().Remove(timer->second);
  m_Timers.erase(timer);
}

void KeyedTimers::ClearAll() {
  for (const auto& [key, timer] : std::exchange(m_Timers, {})) callout().Remove(timer);
}
