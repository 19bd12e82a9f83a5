/*
 * Turns mouse and keys into new positions of the camera. Drags and the wheel act at once in the
 * handlers that OnCreate() sets, while OnUpdate() asks for the keys once a frame. Every move
 * starts from where the camera is at that moment, so nothing but the speed is remembered between
 * them.
 */
#include "drama/editor/cameraCtrl.h"

#include <algorithm>
#include <cmath>

#include "base/const.h"
#include "core/math.h"
#include "screen/scene/keyboardMgr.h"

namespace {

// Rodrigues' rotation; the axis must have length 1. {1, 0, 0} turned by 90 degrees about {0, 1, 0}
// gives {0, 0, -1}.
Vec3 Turned(const Vec3& v, const Vec3& axis, double degrees) {
  const double angle = math::Radians(degrees);
  return v * std::cos(angle) + math::cross(axis, v) * std::sin(angle) +
         axis * (math::dot(axis, v) * (1 - std::cos(angle)));
}

// One event turns about one axis only.
void Orbit(double dx, double dy) {
  constexpr double kAcross = 0.5, kUpwards = 0.2;  // degrees a pixel
  Camera& camera = host().camera;
  const Vec3 target = camera.Target(), offset = camera.Eye() - target, up = camera.Up();
  // The longer part of the drag decides: 3 pixels across and 10 down turn by 2 degrees about the
  // camera's right.
  if (std::abs(dx) < std::abs(dy)) {
    return camera.LookAt(target + Turned(offset, camera.Right(), kUpwards * dy), target);
  }
  // The world axis nearest to the camera's up, with its sign, serves as axis and as the new up:
  // {0, 0.3, -0.9} gives {0, 0, -1}.
  const bool isUpright = std::abs(up.y) >= std::abs(up.z);
  const Vec3 axis =
      isUpright ? Vec3{0, std::copysign(1, up.y), 0} : Vec3{0, 0, std::copysign(1, up.z)};
  camera.LookAt(target + Turned(offset, axis, kAcross * dx), target, axis);
}

// What it looks at gives way.
void Push(double notches) {
  constexpr double kStep = 30;
  Camera& camera = host().camera;
  const Vec3 eye = camera.Eye(), target = camera.Target(),
             way = camera.Forward() * (notches * kStep);
  // Two notches make 60 units. If the target is 50 away it moves along, or the eye would pass it
  // and look back. Pulling away leaves the target where it is.
  const bool isClose = math::distance3(eye, target) <= notches * kStep;
  camera.LookAt(eye + way, isClose ? target + way : target, camera.Up());
}

}  // namespace

void clsCompCameraCtrl::OnCreate() {
  clsComp2D::OnCreate();
  const Ref<Node>& root = GetUiParent();
  root->SetSize(65535, 65535);
  root->Enable({UiEvent::OnMouseMove, UiEvent::OnMouseWheel});
  root->On(UiEvent::OnMouseMove, [](const Touch& touch) {
    if (touch.id == input::kRightButton) Orbit(touch.x - touch.prevX, touch.y - touch.prevY);
    return false;
  });
  root->On(UiEvent::OnMouseWheel, [](const Touch& touch) {
    Push(touch.notches);
    return false;
  });
}

void clsCompCameraCtrl::OnUpdate() {
  const auto isDown = [](int key) { return win32().IsKeyDown(key); };
  if (host().keys.IsKeyDown(Const::VK_CONTROL)) return;
  if (isDown(Const::VK_OEM_MINUS)) {
    DELTA = std::max(1.0, DELTA - 1);
  } else if (isDown(Const::VK_OEM_PLUS)) {
    ++DELTA;
  }
  const auto step = [&](int first, double way, int second) {
    // If both keys are down the first one wins.
    return isDown(first) ? way * DELTA : isDown(second) ? -way * DELTA : 0;
  };
  const double right = step(Const::VK_A, -1, Const::VK_D), up = step(Const::VK_Q, 1, Const::VK_E),
               ahead = step(Const::VK_S, -1, Const::VK_W);
  if (right == 0 && up == 0 && ahead == 0) return;

  Camera& camera = host().camera;
  Vec3 forward = camera.Forward();
  forward.y = 0;
  // Straight down there is no way ahead.
  if (math::dot(forward, forward) > 1e-6) forward = math::normalize(forward);
  // Eye and target move by the same amount, which keeps direction and distance.
  const Vec3 move = forward * ahead + camera.Right() * right + Vec3{0, up, 0};
  camera.LookAt(camera.Eye() + move, camera.Target() + move, camera.Up());
}
