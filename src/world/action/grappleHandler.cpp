// The states that follow the grapple line: thrown, pulling, landed, over.

#include "world/action/actionComp.h"
#include "world/action/handlers.h"
#include "world/object/clsSceneObj.h"

namespace {

// The queue plays out first; the last animation then stays until the line has reached EndEmit.
bool ThrowGrapple(StateRun& run, THORN_STATE line) {
  if (!run.IsComplete() || run.comp.PlayNextAction()) return false;
  return line >= THORN_STATE::EndEmit && run.FinishInSequence();
}

// While the line is still moving, the current animation is started again whenever it ends. EndMove
// lets the rest of the queue play.
bool PullGrapple(StateRun& run, THORN_STATE line) {
  if (line != THORN_STATE::EndMove) {
    if (run.IsComplete()) run.comp.PlayAnimation(run.comp.GetCurAction());
    return false;
  }
  if (run.comp.PlayNextAction() || !run.IsComplete()) return false;
  run.owner.SetThornState(THORN_STATE::End);
  return run.FinishInSequence();
}

}  // namespace

bool RunGrapple(StateRun& run) {
  const auto line = static_cast<THORN_STATE>(run.owner.GetThornState());
  if (run.state == ActState::ThornThrow || run.state == ActState::ThornPull) {
    // These tests rely on the order of THORN_STATE. A line already at End breaks off the throw or
    // pull, and ThornEnd is called at once.
    if (line < THORN_STATE::End) {
      return run.state == ActState::ThornThrow ? ThrowGrapple(run, line) : PullGrapple(run, line);
    }
    run.owner.CallState(ActState::ThornEnd, true);
    return false;
  }
  if (run.state == ActState::ThornLand) {
    run.owner.SetThornState(THORN_STATE::End);
    if (!run.IsComplete() || run.comp.PlayNextAction()) return false;
  }
  run.owner.SetThornState(THORN_STATE::None);
  return run.Finish();
}
