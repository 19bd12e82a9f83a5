#pragma once

#include "base/module.h"

// From the launcher to the game and to its end: what the first frame of the game does, and what the
// host calls when the application leaves the screen, comes back or exits.
class Game : public Module {
 public:
  Game();

  void Enter();  // the launcher hands over
  bool keepsAccounts = false;

 private:
  void EnterBackground();
  void EnterForeground();
  void Leave();
};

Game& game();
