#pragma once

#include <exception>
#include <set>
#include <string>

#include "base/module.h"

// What becomes of errors: each one is reported once and play goes on. Every error that leaves a
// callback arrives here. Code that must go on when a step of it fails runs that step in
// Guarded, which leads here, too.
class clsTraceback : public Module {
 public:
  clsTraceback();

  void __G__TRACKBACK__(const std::exception& error);

  void OnReload() override { m_Reported.clear(); }

 private:
  std::set<std::string> m_Reported;
};

// Logs a text and sends its beginning to the game server and, unless `noGms`, to the operator.
void SendTrackback(const std::string& text, bool noGms = false);
