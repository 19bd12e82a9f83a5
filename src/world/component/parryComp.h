/*
 * Keeps the flags of a parry in one struct: the GoTo calls name the stage it has reached, but only
 * the resulting yes or no is stored, not the stage itself.
 */
#pragma once

#include "world/component/baseComp.h"

// How far a parry has come. An object without it cannot parry.
class clsParryComp : public Comp<CompType::ParryComp> {
 public:
  enum PARRY_ACTION_STATE { PARRY_START = 1, PARRY_LOOP, PARRY_REBOUND, PARRY_END, PARRY_COUNTER };

  using Comp::Comp;

  // Overwrites the whole struct, so flags left from an earlier parry are gone.
  void Attach() { m_Parry = {.isAttached = true}; }
  void DeAttach() { m_Parry = {}; }
  bool IsAttached() const { return m_Parry.isAttached; }

  void GoToParryStartState() { GoTo(PARRY_START); }
  void GoToParryLoopState() { GoTo(PARRY_LOOP); }
  void GoToParryReboundState() { GoTo(PARRY_REBOUND); }
  void GoToParryEndState() { GoTo(PARRY_END); }
  void GoToParryCounterState() { GoTo(PARRY_COUNTER); }

  bool IsInParryState() const { return m_Parry.isInParry; }
  bool IsInPerfectParry() const { return m_Parry.isPerfect; }
  void SetPerfectParry(bool IsPerfect) { m_Parry.isPerfect = IsPerfect; }
  bool IsJoystickStopMove() const { return m_Parry.isJoystickStop; }
  void SetIsJoystickStopMove(bool IsStop) { m_Parry.isJoystickStop = IsStop; }

 private:
  // Relies on the order of the enum: START, LOOP and REBOUND (1 to 3) count as being in a parry,
  // END and COUNTER (4 and 5) do not.
  void GoTo(PARRY_ACTION_STATE state) { m_Parry.isInParry = state <= PARRY_REBOUND; }

  struct {
    bool isAttached = false;
    bool isInParry = false, isPerfect = false;
    bool isJoystickStop = false;
  } m_Parry;
};
