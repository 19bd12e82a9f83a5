#include "host/scene/forceField.h"

#include <algorithm>
#include <cmath>

#include "host/scene/model.h"

namespace {

struct Circle {
  Vec2 centre;
  double radius;

  // To the rim, if the point lies inside. From the very centre towards `aside`.
  bool PushOut(Vec2& point, const Vec2& aside) const {
    constexpr double kTouch = 1e-6;
    Vec2 way = point - centre;
    double distance = std::hypot(way.x, way.y);
    if (distance >= radius - kTouch) return false;
    if (distance == 0) {
      way = aside - centre;
      distance = std::hypot(way.x, way.y);
      if (distance == 0) {
        way = {0, 1};
        distance = 1;
      }
    }
    point = centre + way * (radius / distance);
    return true;
  }
};

// step(circle) for each circle of a character: its colliding body spheres, else one of its own.
template <class Step>
void ForCircles(const Model& character, double size, Step step) {
  bool hasSpheres = false;
  for (const auto& [volume, solid] : character.VolumesOf("tpose"_n).entries) {
    if (volume->GetKind() != VolumeKind::Block || !volume->Collides() || solid.isBox) continue;
    hasSpheres = true;
    step(Circle{{solid.centre.x, solid.centre.z}, solid.reach});
  }
  const Vec3 place = character.WorldPosition();
  if (!hasSpheres) step(Circle{{place.x, place.z}, size / 2});
}

}  // namespace

void ForceField::AddCharacter(const Ref<Model>& model) {
  RemoveCharacter(model);
  if (model) m_Characters.push_back(model);
}

void ForceField::RemoveCharacter(const Ref<Model>& model) {
  std::erase_if(m_Characters,
                [&model](const Ref<Model>& other) { return !other || other == model; });
}

std::optional<Vec3> ForceField::Resolve(const Ref<Model>& model, const Vec3& from, const Vec3& to,
                                        double size, bool bodies, bool noFix) const {
  if (!bodies) return std::nullopt;
  constexpr int kMostRounds = 4;
  const Vec2 start{from.x, from.z};
  Vec2 point{to.x, to.z};
  bool corrected = false;
  for (int round = 0; round < kMostRounds; ++round) {
    bool pushed = false;
    for (const Ref<Model>& character : m_Characters) {
      if (!character || character == model) continue;
      ForCircles(*character, size, [&](const Circle& circle) {
        Vec2 unmoved = start;
        if (noFix && circle.PushOut(unmoved, start)) return;
        pushed |= circle.PushOut(point, start);
      });
    }
    if (!pushed) break;
    corrected = true;
  }
  return corrected ? std::optional(Vec3{point.x, to.y, point.y}) : std::nullopt;
}
