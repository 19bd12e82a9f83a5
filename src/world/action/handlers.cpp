#include "world/action/handlers.h"

bool RunStateHandler(StateRun& run) {
  switch (run.state) {
    using enum ActState;
    case Idle:
    case ThornIdle: return RunIdle(run);
    case Move:
    case Run:
    case ThornMove: return RunMove(run);
    // LATER(actions): all other states
    default: return false;
  }
}
