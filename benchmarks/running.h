#pragma once

#include "app/game.h"
#include "app/startOrder.h"
#include "base/client.h"

// A client that has just entered the game.
struct Running {
  Running() {
    CreateModules(client);
    game().Enter();
  }

  Client client{{.package = PACKAGE, .quiet = true}};
  Client::Scope scope{client};
};
