// The states of a parry: raised, held, struck, answered, lowered.

#include "screen/scene/baseTouchMgr.h"
#include "world/action/actionComp.h"
#include "world/action/handlers.h"
#include "world/action/motionTuning.h"
#include "world/component/parryComp.h"
#include "world/object/clsSceneObj.h"

namespace {

// The joystick turns a parry until it is let go. Pushed anew, it breaks out into a dodge.
bool BreaksOutOfParry(StateRun& run, clsParryComp& parry) {
  const bool isPushed = run.Holds(&clsBaseTouchMgr::IsJoystickMove);
  if (parry.IsJoystickStopMove()) return isPushed;
  run.FaceMove();
  parry.SetIsJoystickStopMove(!isPushed);
  return false;
}

bool HoldParryOrFinish(StateRun& run) {
  if (!run.Holds(&clsBaseTouchMgr::GetParryKeyDown)) return run.FinishInSequence();
  run.owner.CallState(ActState::ParryLoop, run.state != ActState::ParryLoop);
  return false;
}

bool RaiseParry(StateRun& run, clsParryComp& parry) {
  const MotionTuning& tuning = *MotionTuning::kTable;
  if (run.frame == tuning.parryStartFrame) {
    parry.Attach();
    parry.GoToParryStartState();
    parry.SetPerfectParry(true);
  }
  if (run.frame == tuning.lastPerfectParryFrame + 1) parry.SetPerfectParry(false);
  return run.IsComplete() && HoldParryOrFinish(run);
}

bool ReboundParry(StateRun& run, clsParryComp& parry) {
  if (run.frame == 1) parry.GoToParryReboundState();
  if (!run.IsComplete()) return false;
  if (!parry.IsInPerfectParry()) return HoldParryOrFinish(run);
  run.owner.CallState(ActState::ParryCounter, true);
  return false;
}

bool LowerParry(StateRun& run, clsParryComp& parry) {
  if (run.frame == 1) {
    run.state == ActState::ParryEnd ? parry.GoToParryEndState() : parry.GoToParryCounterState();
  }
  if (!run.IsCutForCommand() && !run.IsComplete()) return false;
  parry.DeAttach();
  return run.Finish();
}

}  // namespace

bool RunParry(StateRun& run) {
  auto* const parry = run.owner.GetCompObj<clsParryComp>();
  if (!parry) return run.Finish();
  if (BreaksOutOfParry(run, *parry)) {
    parry->DeAttach();
    run.owner.CallState(ActState::Rush, true);
    return false;
  }
  switch (run.state) {
    case ActState::Parry: return RaiseParry(run, *parry);
    case ActState::ParryRebound: return ReboundParry(run, *parry);
    case ActState::ParryLoop:
      if (run.frame == 1) parry->GoToParryLoopState();
      return HoldParryOrFinish(run);
    default: return LowerParry(run, *parry);
  }
}
