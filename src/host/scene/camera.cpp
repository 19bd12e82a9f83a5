#include "host/scene/camera.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "host/app.h"

namespace {

// The design space, which shows the same on every device. A wider or higher one shows more around
// it.
constexpr Size kDesign{1280, 720};
constexpr double kAspect = kDesign.w / kDesign.h;

}  // namespace

void Camera::SetFollow(const Ref<SceneNode>& node) {
  Remember();
  m_Follow = node;
}

void Camera::SetInfo(double distance, double height, double yaw) {
  m_Distance = distance;
  m_Height = height;
  m_Ahead = {-std::sin(yaw), 0, -std::cos(yaw)};
}

Vec3 Camera::GetInfo() const {
  return {-m_Ahead.x * m_Distance, m_Height, -m_Ahead.z * m_Distance};
}

void Camera::LookAt(const Vec3& eye, const Vec3& target, const Vec3& up) {
  if (m_Follow || eye == target) return;
  m_View = {eye, target, up};
}

void Camera::Cut(const Ref<SceneNode>& subject) {
  m_Subject = subject;
  ++m_Cuts;
}

Camera::View Camera::Now() const {
  if (!m_Follow) return m_View;
  const Vec3 right{m_Ahead.z, 0, -m_Ahead.x};
  const Vec3 place = m_Follow->WorldPosition() + right * m_ParallelOffset.x +
                     Vec3{0, m_ParallelOffset.y, 0} + m_Ahead * m_ParallelOffset.z;
  return {place + GetInfo(), place + m_Offset, {0, 1, 0}};
}

Camera::Axes Camera::AxesOf(const View& view) const {
  // Where the view gives no direction, the yaw does.
  const Vec3 way = view.target - view.eye;
  const Vec3 forward = way == Vec3() ? m_Ahead : math::normalize(way);
  Vec3 right = math::cross(view.up, forward);
  if (math::dot(right, right) < 1e-12) right = {m_Ahead.z, 0, -m_Ahead.x};
  right = math::normalize(right);
  return {right, math::cross(forward, right), forward};
}

Vec3 Camera::Rotation() const {
  const auto [right, up, forward] = GetAxes();
  return {std::asin(std::clamp(forward.y, -1.0, 1.0)), std::atan2(-forward.x, -forward.z),
          std::atan2(-right.y, up.y)};
}

void Camera::SetFov(double degrees) {
  m_Fov = degrees;
  m_HalfHeight = std::tan(degrees * std::numbers::pi / 360);
}

Vec3 Camera::Project(const Vec3& point) const {
  const View view = Now();
  const auto [right, up, forward] = AxesOf(view);
  const Vec3 way = point - view.eye;
  const double depth = math::dot(way, forward);
  const double half = std::max(std::abs(depth), 1.0) * m_HalfHeight;
  const Size device = m_App.DeviceSize();
  return {device.w / 2 * (1 + math::dot(way, right) / (half * kAspect)),
          device.h / 2 * (1 + math::dot(way, up) / half), depth};
}

Vec3 Camera::Towards(double x, double y) const {
  const auto [right, up, forward] = GetAxes();
  const Size device = m_App.DeviceSize();
  // The design area lies in the middle of the device, as large as it fits.
  const double half = std::min(device.w / kDesign.w, device.h / kDesign.h) * kDesign.h / 2;
  return math::normalize(forward + right * ((x - device.w / 2) / half * m_HalfHeight) +
                         up * ((device.h / 2 - y) / half * m_HalfHeight));
}
