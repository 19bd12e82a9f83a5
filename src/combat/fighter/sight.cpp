#include "combat/fighter/sight.h"

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "core/math.h"

Sight::Sight(const clsBaseFighter& hero) : forward(host().camera.Forward()), m_Hero(hero) {
  const Vec3 eye = host().camera.Eye();
  const double past = math::dot(hero.GetPosition() + Vec3{0, 100, 0} - eye, forward);
  from = eye + forward * std::max(past, 0.0);
}

Vec3 Sight::AimPoint(double reach, double hair) const {
  Vec3 aim = from + forward * reach;
  if (const auto ground = host().world.SurfaceTest(from, aim)) aim = ground->point;
  bool isOnEnemy = false;
  double least = hair;
  Vec3 beside = aim;
  roster().ForEach([&](const clsBaseFighter& other) {
    if (!m_Hero.IsAvailableTarget(TargetType::Enemy, &other) || other.GetNoHurt()) return;
    if (const auto hit = host().models.SegmentTest(from, aim, other.GetEntity(), true)) {
      aim = hit->point;
      isOnEnemy = true;
    }
    const Vec3 way = other.sockets.GetCenterPoint() - from;
    const double length = std::sqrt(math::dot(way, way));
    if (length > reach || length == 0) return;
    const double off = std::acos(std::clamp(math::dot(way, forward) / length, -1.0, 1.0));
    if (off >= least || host().world.FullTest(from, from + way)) return;
    least = off;
    beside = from + way;
  });
  return isOnEnemy || !m_Hero.IsRanged() ? aim : beside;
}
