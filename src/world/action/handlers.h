#pragma once

#include "world/action/actState.h"

class clsActionComp;
class clsBaseTouchMgr;
class clsSceneObj;

// One frame of a state, as its handler sees it, and the steps that many handlers share.
struct StateRun {
  bool IsComplete() const;       // the animation
  bool InRecovery() const;       // past its cue "back", and not complete
  bool IsCutForCommand() const;  // in recovery, with a queued command or a move command
  bool IsCutForAutoCmd() const;  // the same for auto-battle; it ends the animation
  bool IsOnGround() const;
  bool Holds(bool (clsBaseTouchMgr::*key)() const) const;  // the player, now

  // Both give true. "next" follows unless there is a command; after Finish the joystick counts as
  // one, whereas a sequence has to go on in spite of it.
  bool Finish() const;
  bool FinishInSequence() const;

  void FaceMove() const;
  void ClearGrapple() const;

  clsActionComp& comp;
  clsSceneObj& owner;
  ActState state;
  int frame;  // from 1
};

// Each gives whether the state may end.
bool RunStateHandler(StateRun& run);

// ---- Standing and walking

bool RunIdle(StateRun& run);
bool RunMove(StateRun& run);
bool RunBrake(StateRun& run);
bool RunReborn(StateRun& run);
bool RunWeaponSwitch(StateRun& run);
void Drift(clsSceneObj& owner);  // by its extra speed

// ---- Jumps, dodges and leaps

bool RunJump(StateRun& run);
bool RunJumpUp(StateRun& run);
bool RunJumpDown(StateRun& run);
bool RunRush(StateRun& run);
bool RunAirRush(StateRun& run);
bool RunLeap(StateRun& run);
bool RunLeapDown(StateRun& run);
bool RunLeapEnd(StateRun& run);

// ---- Being struck

bool RunHit(StateRun& run);
bool RunHitReturn(StateRun& run);
bool RunHitFly(StateRun& run);
bool RunStagger(StateRun& run);
bool RunFlyUp(StateRun& run);
bool RunCaught(StateRun& run);

// ---- Going down

bool RunFaint(StateRun& run);
bool RunPartBreak(StateRun& run);
bool RunDead(StateRun& run);

// ---- Attacking

bool RunSkill(StateRun& run);
bool RunCombo(StateRun& run);
bool RunAirFinisher(StateRun& run);
bool RunShadow(StateRun& run);

// ---- All the states of one kind

bool RunGrapple(StateRun& run);
bool RunParry(StateRun& run);
