#pragma once

#include "base/client.h"

// Loads the banks that every sound of the game needs. Harmless when they are there.
inline void __AudioResume__() {
  host().audio.Preload("sounds/Master Bank.bank"_n);
  host().audio.Preload("sounds/Master Bank.strings.bank"_n);
}
