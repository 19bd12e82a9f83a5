#include "combat/ai/aiPlaces.h"

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/const.h"
#include "combat/ai/aiSkillRows.h"
#include "combat/battle/stage/sceneFile.h"
#include "combat/fighter/monster.h"
#include "core/math.h"
#include "screen/scene/base3DScene.h"
#include "world/object/ground.h"

namespace {

bool MayFleeTo(const clsMonster& monster, int AreaId) {
  const Value listed = monster.GetEscapePos();
  if (!listed.IsTable()) return true;
  for (const auto& [place, id] : listed) {
    if (id.Int() == AreaId) return true;
  }
  return false;
}

const MapSpot* NearestEscape(const clsMonster& monster) {
  const SceneFile* const file = SceneFileOf(monster);
  if (!file) return nullptr;
  const Vec2 here{monster.GetPosition().x, monster.GetPosition().z};
  const MapSpot* nearest = nullptr;
  for (const auto& [AreaId, spot] : file->EscapeInfo) {
    if (!MayFleeTo(monster, AreaId)) continue;
    if (!nearest || math::distance2(here, spot.centre) < math::distance2(here, nearest->centre)) {
      nearest = &spot;
    }
  }
  return nearest;
}

double DrawAround(double centre, double reach) {
  return centre + host().time.Random(-static_cast<int>(reach), static_cast<int>(reach));
}

}  // namespace

const SceneFile* SceneFileOf(const clsBaseFighter& fighter) {
  const clsBase3DScene* const scene = fighter.GetCurScene();
  return scene ? SceneFile::kTable.Find(scene->GetId()) : nullptr;
}

double DirectionAway(const clsBaseFighter& fighter, const clsBaseFighter& from) {
  if (GroundDistance(fighter.GetPosition(), from.GetPosition()) == 0) return fighter.GetRotationY();
  return math::Point2Rotation(from.GetPosition(), fighter.GetPosition());
}

void FaceAtOnce(clsBaseFighter& fighter, const clsBaseFighter& other) {
  fighter.SetRotationY(DirectionAway(fighter, other));
}

Vec3 PlaceBeside(const clsBaseFighter& fighter, const clsBaseFighter& other, const Vec2& offset) {
  const double angle = Const::PI - other.GetRotationY();
  const Vec3& centre = other.GetPosition();
  return {centre.x + offset.x * std::cos(angle) - offset.y * std::sin(angle),
          fighter.GetPosition().y,
          centre.z + offset.x * std::sin(angle) + offset.y * std::cos(angle)};
}

Vec3 FindEscapePos(const clsMonster& monster) {
  const MapSpot around{{monster.GetPosition().x, monster.GetPosition().z}, {2000, 2000}};
  const MapSpot* const escape = NearestEscape(monster);
  const MapSpot& area = escape ? *escape : around;
  return {DrawAround(area.centre.x, area.reach.x), 0, DrawAround(area.centre.y, area.reach.y)};
}

bool CheckBlock(const Vec3& start, const Vec3& end) {
  constexpr double kGreatestRise = 500, kStep = 64;
  World& world = host().world;
  if (!world.FindPath(start.x, start.z, end.x, end.z)) return false;

  const double level = world.LandHeight(start.x, start.z).value_or(0);
  const auto isLevel = [&](const Vec3& point) {
    return std::abs(world.LandHeight(point.x, point.z).value_or(0) - level) <= kGreatestRise;
  };
  const double length = GroundDistance(start, end);
  for (double way = kStep; way < length; way += kStep) {
    if (!isLevel(math::Lerp(start, end, way / length))) return false;
  }
  return isLevel(end);
}

std::optional<Vec3> GetSuitableJumpPoint(const Vec3& here, const Vec3& target,
                                         const AiSkillRow& skill) {
  constexpr double kStep = 100;
  const auto [least, most] = skill.NeedDistance.value_or(AiRange{0, 500});
  const double distance = GroundDistance(here, target);
  const bool isTooFar = distance > most;
  if (distance == 0 || (!isTooFar && distance >= least)) return {};

  const Vec3 way = StepTowards(math::Point2Rotation(here, target)) * (isTooFar ? 1 : -1);
  const double shortest =
      std::max<double>(isTooFar ? distance - most : least - distance, skill.JumpRange.min);
  const double longest =
      std::min<double>(isTooFar ? distance - least : most - distance, skill.JumpRange.max);
  for (double length = shortest; length <= longest; length += kStep) {
    if (CheckBlock(here, here + way * length)) return here + way * length;
  }
  return {};
}
