#include "base/screenPoint.h"

#include "base/client.h"
#include "base/const.h"

namespace math {

Vec3 WorldToScreen(const Vec3& point) {
  const Vec3 seen = host().camera.Project(point);
  return {seen.x * Const::SCREEN_W / Const().REAL_SCREEN_W,
          Const::SCREEN_H - seen.y * Const::SCREEN_H / Const().REAL_SCREEN_H, seen.z};
}

Vec2 ConvertToUIWorldSpace(const Ref<Node>& widget, double x, double y) {
  if (!widget) return {x, y};
  const Vec2 pixels = widget->ConvertToWorldSpace(x, y);
  return ConvertPointUIWorldSpace(pixels.x, pixels.y);
}

Vec2 ConvertPointUIWorldSpace(double x, double y) {
  const class Const& screen = Const();
  return {(x - screen.SCREEN_OFFSET_X) / screen.SCREEN_SCALE,
          (y - screen.SCREEN_OFFSET_Y) / screen.SCREEN_SCALE};
}

}  // namespace math
