#pragma once

#include <optional>

#include "screen/scene/baseTouchMgr.h"

// Touch input by which the hero walks: the joystick gives its move command.
class clsMoveTouchMgr : public clsBaseTouchMgr {
  GAME_CLASS(clsMoveTouchMgr, clsBaseTouchMgr)

 public:
  void OnUpdate() override;
  bool IsJoystickMove() const override { return GetJoystickDirection().has_value(); }

 protected:
  virtual std::optional<double> GetJoystickDirection() const;  // in the world; none while it rests
  double ToWorldDirection(double right, double down) const;    // of one on the screen

 private:
  bool m_WasPushed = false;
};
