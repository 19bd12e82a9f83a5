#include "base/callout.h"

#include <algorithm>

#include "base/client.h"
#include "base/global.h"
#include "base/messages.h"
#include "core/error.h"
#include "core/text.h"

clsCallout& callout() { return Client::Current().Get<clsCallout>(); }

int clsCallout::Call(double seconds, bool loop, Closure<void()> func) {
  const int index = ++m_LastIndex;
  Timer& timer = m_AllTimer[index];
  timer.seconds = seconds;
  if (global().IsOpenTimer) {
    for (const std::string& call : CallStack().Names(1)) timer.trace += call + "\n";
  }
  timer.id = host().time.Call(seconds, loop, [this, index, loop, func = std::move(func)] {
    // A one-shot leaves the registry after its run, even if the run fails.
    const struct Leave {
      ~Leave() {
        if (!loop) timers.erase(index);
      }
      PoolMap<int, Timer>& timers;
      int index;
      bool loop;
    } leave{m_AllTimer, index, loop};
    if (func) Run(index, func);
  });
  return index;
}

void clsCallout::Run(int index, const Closure<void()>& func) {
  const double began = Time::ProfileMs();
  global().profiler.Run(func.TypeName(), func);
  if (!global().IsOpenTimer) return;
  const auto timer = m_AllTimer.find(index);
  if (timer == m_AllTimer.end()) return;
  const int length = static_cast<int>(Time::ProfileMs() - began);
  timer->second.longest = std::max(timer->second.longest, length);
}

void clsCallout::Remove(int index) {
  const auto timer = m_AllTimer.find(index);
  if (timer == m_AllTimer.end()) return;
  host().time.Remove(timer->second.id);
  m_AllTimer.erase(timer);
}

void clsCallout::PrintCallOut(bool onlySize) const {
  if (onlySize) {
    host().app.Log("----------------TotTimer\t" + std::to_string(m_AllTimer.size()));
    return;
  }
  const auto send = [](const std::string& line) {
    host().app.Log(line);
    for_caller().Send("s_lua_error", {line});
  };
  send(text::Format("\n----------------TotTimer: %d\n", {m_AllTimer.size()}));
  for (const auto& [index, timer] : m_AllTimer) {
    send(text::Format("\nIndex: %d, Time: %f, DeltaTime: %d\n%s\n",
                      {index, timer.seconds, timer.longest, timer.trace}));
  }
}
