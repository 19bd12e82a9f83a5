#pragma once

#include <optional>

#include "screen/scene/baseTouchMgr.h"

// The touch input of a scene in which the hero only walks: the joystick gives its move command.
class clsMoveTouchMgr : public clsBaseTouchMgr {
  GAME_CLASS(clsMoveTouchMgr, clsBaseTouchMgr)

 public:
  void OnUpdate() override;
  bool IsJoystickMove() const override { return GetJoystickDirection().has_value(); }

 protected:
  std::optional<double> GetJoystickDirection() const;  // in the world; none while it rests

 private:
  bool m_WasPushed = false;
};
