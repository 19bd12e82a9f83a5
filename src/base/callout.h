#pragma once

#include <string>

#include "base/module.h"
#include "core/closure.h"

// The only way the client schedules work: timers of the host, kept in a registry that a developer
// can dump. While global().IsOpenTimer is on, it also tells who made a timer and how long it runs.
class clsCallout : public Module {
 public:
  struct Timer {
    double seconds = 0;  // delay or period
    std::string trace;
    int longest = 0;  // ms of the longest run
    int id = 0;       // at the host
  };

  // Once after `seconds`, or every `seconds`. 0 s means the next timer pass.
  int Call(double seconds, bool loop, Closure<void()> func);
  // Harmless for a timer that has fired or is gone.
  void Remove(int index);

  // Logs the number of live timers, or sends the whole registry to the game server.
  void PrintCallOut(bool onlySize) const;

  const PoolMap<int, Timer>& AllTimer() const { return m_AllTimer; }

 private:
  void Run(int index, const Closure<void()>& func);

  PoolMap<int, Timer> m_AllTimer;
  int m_LastIndex = 0;
};

clsCallout& callout();
