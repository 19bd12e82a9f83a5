#include "drama/cameraPath.h"

#include <cmath>
#include <numbers>

#include "core/math.h"

namespace {

double Degrees(double radian) { return radian * 180 / std::numbers::pi; }

}  // namespace

Vec3 ViewDirection(const ViewAngles& angles) {
  const double H = math::Radians(angles.H), V = math::Radians(angles.V);
  return {std::cos(V) * std::sin(H), std::sin(V), std::cos(V) * std::cos(H)};
}

ViewAngles AnglesBetween(const Vec3& SrcPos, const Vec3& DstPos) {
  const Vec3 way = DstPos - SrcPos;
  if (way == Vec3()) return {};
  const double H = Degrees(std::atan2(way.x, way.z));
  return {H < 0 ? H + 360 : H, Degrees(std::asin(math::normalize(way).y)), 0};
}

Vec3 RolledUp(const Vec3& SrcPos, const Vec3& DstPos, double R) {
  constexpr Vec3 kUp{0, 1, 0};
  const Vec3 way = DstPos - SrcPos;
  const Vec3 side = math::cross(way, kUp);
  if (math::dot(side, side) < 1e-12) return kUp;  // straight up or down
  const double roll = math::Radians(R);
  return math::normalize(math::normalize(math::cross(side, way)) * std::cos(roll) +
                         math::normalize(side) * std::sin(roll));
}

double AxisGlide::From(double now) const {
  constexpr double kEps = 0.001;
  const double rest = goal - now;
  const bool isOnItsWay = rest * step > 0 && std::abs(rest) > std::abs(step) + kEps;
  return isOnItsWay ? now + step : goal;
}

// A level one keeps its height.
CameraPath::Orbit::Orbit(const Vec3& Center, const Vec3& SrcPos, const Vec3& Up, AxisGlide angle,
                         bool isLevel)
    : Center(Center), height(isLevel ? SrcPos.y - Center.y : 0), angle(angle) {
  const Vec3 arm = SrcPos - Center - Vec3{0, height, 0};
  radius = std::sqrt(math::dot(arm, arm));
  if (radius > 0) X = math::normalize(arm);
  const Vec3 side = math::cross(X, Up);
  if (math::dot(side, side) > 0) Y = math::normalize(side);
}

void CameraPath::MoveTo(const Vec3& SrcPos, const Vec3& EndPos, double frames) {
  const Vec3 step = (EndPos - SrcPos) * (1 / frames);
  x = {EndPos.x, step.x};
  y = {EndPos.y, step.y};
  z = {EndPos.z, step.z};
}

bool CameraPath::Step(Vec3& SrcPos, ViewAngles& angles) {
  bool hasArrived = true;
  const auto glide = [&](const std::optional<AxisGlide>& by, double& value) {
    if (!by) return;
    value = by->From(value);
    hasArrived &= value == by->goal;
  };
  glide(x, SrcPos.x);
  glide(y, SrcPos.y);
  glide(z, SrcPos.z);
  glide(H, angles.H);
  glide(V, angles.V);
  glide(R, angles.R);
  if (orbit) {
    glide(orbit->angle, orbit->progress);
    const double turn = math::Radians(orbit->progress);
    SrcPos = orbit->Center + Vec3{0, orbit->height, 0} +
             (orbit->X * std::cos(turn) + orbit->Y * std::sin(turn)) * orbit->radius;
  }
  return --frames <= 0 || hasArrived;
}
