#pragma once

#include "base/client.h"
#include "core/closure.h"

// A client that has just entered the game.
struct Running {
  Running();

  void LogIn(const Closure<void()>& whileLoading = {});  // into the city
  void EnterStage(int StageId);

  Client client{{.package = PACKAGE, .quiet = true}};
  Client::Scope scope{client};
};
