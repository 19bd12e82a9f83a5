#pragma once

#include "world/component/baseComp.h"

// How far a parry has come. An object without it cannot parry.
class clsParryComp : public Comp<CompType::ParryComp> {
 public:
  enum PARRY_ACTION_STATE { PARRY_START = 1, PARRY_LOOP, PARRY_REBOUND, PARRY_END, PARRY_COUNTER };

  using Comp::Comp;

  void Attach();
  void DeAttach();
  bool IsAttached() const { return m_IsAttached; }
  void GoTo(PARRY_ACTION_STATE state);

  bool IsInParryState() const { return m_IsInParry; }
  bool IsInPerfectParry() const { return m_IsPerfect; }
  void SetPerfectParry(bool IsPerfect) { m_IsPerfect = IsPerfect; }
  bool IsJoystickStopMove() const { return m_IsJoystickStop; }
  void SetIsJoystickStopMove(bool IsStop) { m_IsJoystickStop = IsStop; }

 private:
  bool m_IsAttached = false;
  bool m_IsInParry = false;
  bool m_IsPerfect = false;
  bool m_IsJoystickStop = false;
};
