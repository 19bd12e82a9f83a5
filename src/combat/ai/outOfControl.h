#pragma once

#include "world/action/actState.h"

// The states in which neither an AI nor auto-battle thinks of a skill.
inline bool IsOutOfControl(ActState state) {
  using enum ActState;
  const bool isKnocked = state >= Hit && state <= Frozen;
  const bool leaps = state >= LeapForthReady && state <= LeapBackEnd;
  return isKnocked || leaps || state == Born || state == Taunt;
}
