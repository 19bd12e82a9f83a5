/*
 * Turns the owner at once to the move command's angle plus PI if that angle exceeds PI or the
 * speed is 0, and otherwise only raises a flag.
 */
#include "world/component/rotateDirComp.h"

#include "base/const.h"
#include "world/object/clsSceneObj.h"

void clsRotateDirComp::Attach(double RotateSpeed) {
  const std::optional<double>& direction = m_CtrlObj.GetMoveCmd();
  if (!direction) return;
  if (*direction > Const::PI || RotateSpeed == 0) {
    m_CtrlObj.SetRotationY(*direction + Const::PI);
  } else {
    m_IsAttached = true;
  }
}

void clsRotateDirComp::DeAttach() { m_IsAttached = false; }
