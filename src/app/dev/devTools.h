#pragma once

#include <memory>

#include "app/dev/combatDebugger.h"
#include "base/module.h"

// The function keys, by which developers look into the running game, in every scene of the
// desktop. Players have none of this: see EnvSettings::IsRelease.
class DevTools : public Module {
 public:
  DevTools();

  bool showsFps = false;  // as the command list has it, whatever the start has set

 private:
  void ToggleDebugger();

  int m_DebuggerPresses = 0;  // of both its keys
  int m_DumpPresses = 0;
  std::unique_ptr<clsCombatDebugger> m_Debugger;
};

DevTools& devTools();
