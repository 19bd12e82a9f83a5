#pragma once

#include "world/component/baseComp.h"

// Turns its owner to where the joystick points when an animation asks for it.
class clsRotateDirComp : public Comp<CompType::RotateDirComp> {
 public:
  using Comp::Comp;

  void Attach(double RotateSpeed);  // degrees a frame
  void DeAttach();
  bool IsAttached() const { return m_IsAttached; }

 private:
  bool m_IsAttached = false;
};
