#pragma once

#include <memory>
#include <string>

#include "base/module.h"
#include "core/closure.h"
#include "launch/clsLaunch.h"

// The first part of the client that runs: it checks for updates and then lets the game in.
class Launch : public Module {
 public:
  Closure<void()> EnterGame;  // installed by whoever starts the game

  void Start();         // a pass with a fresh launcher
  void ReloadLaunch();  // the same in the next frame, from inside the running pass
  void End();           // in the next frame there is no launcher any more
  // The game can't read a file. If it is one of an update, the next start looks at each of them.
  void NoteDamaged(const std::string& file);
  const clsLaunch* GetInst() const { return m_Inst.get(); }  // none once the game runs

  // What later passes still know.
  std::string unpackedList;        // the version whose digest list this run has unpacked
  bool needsRestart = false;       // a native library changed
  bool hasOfferedToClose = false;  // because the channel SDK does not start
  bool hasDamage = false;          // among the files of updates

 private:
  std::unique_ptr<clsLaunch> m_Inst;
};

Launch& launch();
