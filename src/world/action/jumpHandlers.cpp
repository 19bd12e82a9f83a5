// Jumps, dodges, and the leaps of monsters.

#include "base/const.h"
#include "world/action/actionComp.h"
#include "world/action/handlers.h"
#include "world/action/motionTuning.h"
#include "world/component/physicalComp.h"
#include "world/object/clsSceneObj.h"
#include "world/object/ground.h"

namespace {

constexpr TrialKey TRIAL_RUSH_SWORD[] = {{3, {}}, {12, {0, 0, -850}}};
constexpr TrialKey TRIAL_RUSH_GUN[] = {{3, {}}, {11, {0, -10000, -850}}};

// Up or down at that speed, and over the ground where the joystick points.
void SetJumpSpeed(clsSceneObj& owner, double speedY) {
  const std::optional<double>& direction = owner.GetMoveCmd();
  const Vec3 ahead = direction ? StepTowards(*direction) * owner.GetCurSpeed() : Vec3();
  owner.SetSpeed({.step = {ahead.x, speedY, ahead.z}, .IgnoreAirFriction = true});
}

void SteerJump(StateRun& run) {
  const double yaw = run.owner.GetRotationY();
  run.FaceMove();
  if (run.owner.GetRotationY() != yaw && run.owner.GetSpeed()) {
    SetJumpSpeed(run.owner, run.owner.GetSpeed()->step.y);
  }
}

bool EndsRush(StateRun& run) {
  return run.IsCutForCommand() || run.IsCutForAutoCmd() || (run.IsComplete() && run.Finish());
}

}  // namespace

// ---- Jumps. The joystick steers them; only a queued command cuts them short.

bool RunJump(StateRun& run) {
  run.ClearGrapple();
  return run.IsComplete() && run.FinishInSequence();
}

bool RunJumpUp(StateRun& run) {
  run.ClearGrapple();
  if (run.frame == 1) {
    const MotionTuning& tuning = *MotionTuning::kTable;
    const bool isSecond = run.owner.motion.JumpSeq > 1;
    SetJumpSpeed(run.owner, isSecond ? tuning.secondJumpSpeed : tuning.jumpSpeed);
    return false;
  }
  SteerJump(run);
  return (run.IsComplete() || run.owner.GetNextCmd()) && run.FinishInSequence();
}

bool RunJumpDown(StateRun& run) {
  if (run.frame == 1 && !run.owner.GetSpeed()) run.owner.SetSpeed({});
  SteerJump(run);
  return run.IsOnGround() ? run.Finish() : run.owner.GetNextCmd().has_value();
}

// ---- Dodges. Their animations move the body.

bool RunRush(StateRun& run) {
  clsSceneObj& owner = run.owner;
  run.ClearGrapple();
  if (run.frame == 1) {
    owner.ClearSpeed();
    const double direction = owner.GetMoveCmd().value_or(owner.GetRotationY() - Const::PI);
    owner.SetTrial(owner.IsRanged() ? TRIAL_RUSH_GUN : TRIAL_RUSH_SWORD, direction - Const::PI);
  }
  return EndsRush(run);
}

bool RunAirRush(StateRun& run) {
  if (run.frame == 1) {
    run.owner.ClearSpeed();
    run.owner.motion.IsHasAirAtk = false;
  }
  return EndsRush(run);
}

// ---- Leaps

bool RunLeap(StateRun& run) {
  clsSceneObj& owner = run.owner;
  if (run.frame == 1) owner.SetSpeed({.step = owner.GetJumpSpeed(), .IsFixG = true});
  const auto* const physics = owner.GetCompObj<clsPhysicalComp>();
  const bool rises = physics && owner.GetSpeed() && owner.GetSpeed()->step.y > 0;
  return (!rises || physics->IsArrivingTop()) && run.Finish();
}

bool RunLeapDown(StateRun& run) {
  if (!run.IsOnGround()) {
    if (!run.owner.GetSpeed()) run.owner.SetSpeed({.IsFixG = true});
    return false;
  }
  run.owner.ClearSpeed();
  run.owner.StopWarningEffect();
  return run.Finish();
}

bool RunLeapEnd(StateRun& run) {
  if (!run.IsComplete()) return false;
  run.owner.OnLeapEnd();
  return run.owner.GetState() == run.state && run.Finish();  // a state that it has entered stays
}
