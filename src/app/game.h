#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/module.h"
#include "core/closure.h"

// From the launcher to the game and to its end: what the first frame of the game does, and what the
// host calls when the application leaves the screen, comes back or exits.
class Game : public Module {
 public:
  Game();

  void Enter();  // the launcher hands over
  // For spare time: reads some more of the tables and of the pictures' sizes, so that no frame has
  // to wait for them later. True once all are there.
  bool ReadAhead(const Closure<bool()>& isOver);
  bool keepsAccounts = false;

 private:
  void EnterBackground();
  void EnterForeground();
  void Leave();

  bool m_HasEntered = false;
  // Still to be read ahead: tables of a row or a window each, and pictures.
  std::vector<std::string> m_Tables;
  std::optional<std::vector<std::string>> m_Pictures;
};

Game& game();
