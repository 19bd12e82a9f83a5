#pragma once

#include "base/module.h"

// Tells the object factory which classes fight.
class FighterKinds : public Module {
 public:
  FighterKinds();
};
