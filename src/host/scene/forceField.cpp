#include "host/scene/forceField.h"

#include <algorithm>
#include <cmath>

#include "host/scene/model.h"

namespace {

struct Circle {
  Vec2 centre;
  double radius;

  bool Holds(const Vec2& point) const {
    constexpr double kRounding = 1e-6;
    return math::distance2(point, centre) < radius - kRounding;
  }
  // Straight to the rim; from the very centre towards `aside`.
  Vec2 PushOut(const Vec2& point, const Vec2& aside) const {
    Vec2 way = point == centre ? aside - centre : point - centre;
    if (way == Vec2()) way = {0, 1};
    return centre + way * (radius / std::hypot(way.x, way.y));
  }
};

// step(circle) for each circle of a character: its colliding body spheres, else one of its own.
// Gives how far the spheres reach from its place.
template <class Step>
double ForCircles(const Model& character, double size, Step step) {
  const Vec3 place = character.WorldPosition();
  double reach = 0;
  for (const auto& [volume, solid] : character.VolumesOf("tpose"_n).entries) {
    if (volume->GetKind() != VolumeKind::Block || !volume->Collides() || solid.isBox) continue;
    reach = std::max(reach, math::distance3(place, solid.centre) + solid.reach);
    step(Circle{{solid.centre.x, solid.centre.z}, solid.reach});
  }
  if (reach == 0) step(Circle{{place.x, place.z}, size / 2});
  return reach;
}

}  // namespace

void ForceField::AddCharacter(const Ref<Model>& model) {
  RemoveCharacter(model);
  if (model) m_Characters.push_back({model});
}

void ForceField::RemoveCharacter(const Ref<Model>& model) {
  std::erase_if(m_Characters,
                [&model](const Character& other) { return !other.model || other.model == model; });
}

std::optional<Vec3> ForceField::Resolve(const Ref<Model>& model, const Vec3& from, const Vec3& to,
                                        double size, bool bodies, bool noFix) const {
  if (!bodies) return std::nullopt;
  constexpr int kMostRounds = 4;
  const Model* const mover = model.Get();
  const Vec2 start{from.x, from.z};
  Vec2 point{to.x, to.z};
  bool corrected = false;
  for (int round = 0; round < kMostRounds; ++round) {
    bool pushed = false;
    for (const auto& [other, reach] : m_Characters) {
      const Model* const character = other.Get();
      if (!character || character == mover) continue;
      const Vec3 place = character->WorldPosition();
      const double scale = character->GetScale();
      const double apart = std::max(std::abs(place.x - point.x), std::abs(place.z - point.y));
      if (reach > 0 && apart > reach * scale) continue;
      const double reached = ForCircles(*character, size, [&](const Circle& circle) {
        if (!circle.Holds(point) || (noFix && circle.Holds(start))) return;
        point = circle.PushOut(point, start);
        pushed = true;
      });
      if (scale > 0) reach = reached / scale;
    }
    if (!pushed) break;
    corrected = true;
  }
  return corrected ? std::optional(Vec3{point.x, to.y, point.y}) : std::nullopt;
}
