/*
 * Sends one frame of a state to the function that runs it, and holds the tests and endings which
 * those functions share. The answer travels back as a bool: true lets the state end. A cut gives
 * true without Finish, because a command is already waiting, whereas a natural end goes through
 * Finish or FinishInSequence to settle what follows. The choice goes by run.state, which stays the
 * same even if a handler changes the owner's state.
 */
#include "world/action/handlers.h"

#include "base/const.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/baseTouchMgr.h"
#include "world/action/actionComp.h"
#include "world/object/clsSceneObj.h"

// A state without a case gives false in every frame, so it can't end from here.
bool RunStateHandler(StateRun& run) {
  // clang-format off
  switch (run.state) {
    using enum ActState;
    case Idle: case ThornIdle: return RunIdle(run);
    case Move: case Run: case ThornMove: return RunMove(run);
    case Brake: return RunBrake(run);
    // Turning ends with the rotation, whatever the animation is doing.
    case TurnLeft: case TurnRight: return !run.owner.turning.IsRotating() && run.Finish();
    case Common: case Taunt: case Transition: case GuardBreak:
      return run.IsCutForCommand() || (run.IsComplete() && run.Finish());
    case Born: case Landing: case LeapForthReady: case LeapBackReady:
      // Unlike the group above, these can't be cut by a command.
      return run.IsComplete() && run.Finish();
    case Reborn: return RunReborn(run);
    case ChangeWeapon: case RunChangeWeapon: return RunWeaponSwitch(run);

    case Jump: return RunJump(run);
    case JumpUp: return RunJumpUp(run);
    case JumpDown: return RunJumpDown(run);
    case Rush: case ThornRush: return RunRush(run);
    case AirRush: return RunAirRush(run);
    case LeapForth: case LeapBack: return RunLeap(run);
    case LeapForthDown: case LeapBackDown: return RunLeapDown(run);
    case LeapForthEnd: case LeapBackEnd: return RunLeapEnd(run);

    case Hit: return RunHit(run);
    case HitReturn: return RunHitReturn(run);
    case HitFly: return RunHitFly(run);
    case Stagger: return RunStagger(run);
    case FlyUp: return RunFlyUp(run);
    case Caught: return RunCaught(run);
    case Faint: return RunFaint(run);
    case PartBreak: return RunPartBreak(run);
    case Dead: return RunDead(run);
    case Stun: case Frozen: case kCount: break;  // whoever has called them ends them

    case Skill: return RunSkill(run);
    case Attack: case StepA: case StepB:
    case GroundA1: case GroundA2: case GroundA3: case GroundA4:
    case GroundB: case GroundAB: case GroundAAB: case GroundAAAB:
    case AirA1: case AirA2: case AirA3: case AirA4: return RunCombo(run);
    case AirB: case AirAB: case AirAAB: return RunAirFinisher(run);
    case Shadow: return RunShadow(run);
    case ThornThrow: case ThornPull: case ThornLand: case ThornEnd: return RunGrapple(run);
    case Parry: case ParryLoop: case ParryEnd: case ParryRebound: case ParryCounter:
      return RunParry(run);
  }
  // clang-format on
  return false;
}

bool StateRun::IsComplete() const { return owner.IsActionComplete(); }

// False again once the animation is complete, so handlers test for completion separately.
bool StateRun::InRecovery() const { return owner.progress.InBackwave() && !IsComplete(); }

bool StateRun::IsCutForCommand() const { return InRecovery() && comp.HasNextCmd(); }

// Not a mere question: a true answer has already completed the owner's action. Ask it last in a
// condition.
bool StateRun::IsCutForAutoCmd() const {
  if (!InRecovery() || !owner.HasAutoCmd()) return false;
  owner.ActionComplete();
  return true;
}

// At or below the land counts, so a body that sinks past it within a frame has still landed.
bool StateRun::IsOnGround() const { return owner.burrow.GetPlainPosition().y <= owner.GetLandY(); }

bool StateRun::Holds(bool (clsBaseTouchMgr::*key)() const) const {
  const clsBase3DScene* const scene = owner.GetCurScene();
  const clsBaseTouchMgr* const touches = scene ? scene->GetTouchMgr().Get() : nullptr;
  return touches && (touches->*key)();
}

bool StateRun::Finish() const {
  comp.CheckPushNext();
  return true;
}

bool StateRun::FinishInSequence() const {
  // A command that is already set wins over "next".
  if (!owner.GetNextCmd()) owner.SetNextCmd("next"_n);
  return true;
}

void StateRun::FaceMove() const {
  // The yaw lies half a turn from the direction of movement: a move command of 0 gives a yaw of
  // PI.
  if (owner.GetMoveCmd()) owner.SetRotationY(*owner.GetMoveCmd() + Const::PI);
}

void StateRun::ClearGrapple() const {
  if (owner.GetThornState() != 0) owner.SetThornState(THORN_STATE::None);
}
