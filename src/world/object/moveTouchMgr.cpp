/*
 * Turns the joystick's push into the hero's move command at each update, as seen from the camera.
 */
#include "world/object/moveTouchMgr.h"

#include <cmath>

#include "base/const.h"
#include "core/math.h"
#include "screen/scene/base3DScene.h"
#include "screen/widget/comp2DJoystick.h"
#include "world/object/clsSceneObj.h"

std::optional<double> clsMoveTouchMgr::GetJoystickDirection() const {
  const Ref<clsComp2DJoystick> stick = m_CurScene->GetJoystick();
  if (!stick || stick->GetDirRadius() == 0) return {};
  return ToWorldDirection(stick->GetAngleSin(), stick->GetAngleCos());
}

double clsMoveTouchMgr::ToWorldDirection(double right, double down) const {
  // Up on the screen is (0, -1): atan2(0, 1) = 0 leaves the camera's yaw plus pi. Right is (1, 0)
  // and adds pi/2.
  return math::clampRad(m_CurScene->GetCameraRadian() + std::atan2(right, -down)) + Const::PI;
}

void clsMoveTouchMgr::OnUpdate() {
  const std::optional<double> direction = GetJoystickDirection();
  // The first update after a release still passes, so that the empty command is sent once.
  if (!std::exchange(m_WasPushed, direction.has_value()) && !direction) return;
  clsSceneObj* const hero = BoundHero();
  if (!hero) return;
  if (direction && hero->IsWalking()) hero->CancelMoveTo();
  using enum THORN_STATE;
  const auto grapple = static_cast<THORN_STATE>(hero->GetThornState());
  const bool steers = grapple == None || grapple == EndEmit || grapple == EndEmit2;
  // During the other grapple states a push is held back, but a release still goes through.
  if (steers || !direction) hero->SetMoveCmd(direction);
}
