#pragma once

#include "base/client.h"

// A client that has just entered the game.
struct Running {
  Running();

  void LogIn();  // into the city
  void EnterStage(int StageId);

  Client client{{.package = PACKAGE, .quiet = true}};
  Client::Scope scope{client};
};
