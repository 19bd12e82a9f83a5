// The effect functions that fire missiles.

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/const.h"
#include "base/rule/ruleBook.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/missile/lockMarks.h"
#include "combat/missile/missileRow.h"
#include "combat/skill/funcs/acting.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "combat/skill/skillInfo.h"
#include "core/math.h"
#include "world/object/ground.h"

namespace SkillFuncs {
namespace {

using Fighters = PoolVector<Ref<clsBaseFighter>>;

double FiringDirection(const clsBaseFighter& fighter) { return fighter.GetRotationY() + Const::PI; }

Vec3 AboveGround(Vec3 place, double height) {
  place.y = host().world.LandHeight(place.x, place.z).value_or(place.y) + height;
  return place;
}

// On the ground before the attacker, under its target, or at a point. `OffsetDistance` is a
// distance, or that and a height.
void CreateMissile(SkillContext& context, Id<MissileRow> MissileId, Id<SkillInfo> SkillId,
                   const Value& OffsetDistance, bool IsPriorLockEnemy, int DelayFrame,
                   int MissileSerialNum, clsBaseFighter* Target, std::optional<Vec3> CreatePos) {
  clsBaseFighter& attacker = context.Attacker;
  const Vec2 offset =
      OffsetDistance.IsTable() ? Vec2::From(OffsetDistance) : Vec2{OffsetDistance.Number(), 0};
  Shot shot{.Id = MissileId.Int(),
            .SkillId = SkillId ? SkillId.Int() : context.Skill.SkillId,
            .MissileSerialNum = MissileSerialNum,
            .IsNotBoom = true};

  ActAfter(attacker, DelayFrame, [=, &attacker, given = Ref(Target)]() mutable {
    shot.RadianX = FiringDirection(attacker);
    Vec3 place = attacker.PointAhead(offset.x);
    if (offset.x == 0 && CreatePos) place = *CreatePos;
    if (IsPriorLockEnemy) {
      const clsSceneObj* const target = given ? given.Get() : OwnTargetOf(attacker);
      if (target) place = target->GetPosition();
    }
    shot.StartPos = AboveGround(place, offset.y);
    attacker.shooting.ShootEmit(shot);
  });
}

// From beside the attacker: at a target, at a point, or along its facing.
void LaunchMissile(SkillContext& context, Id<MissileRow> MissileId, double OffsetDistance,
                   double OffsetRad, double OffsetY, double OffsetFaceRad, bool IsNotBoom,
                   int DelayFrame, int MissileSerialNum, bool IsUseTarget, clsBaseFighter* Target,
                   std::optional<Vec3> FinalPos, bool IsTargetPosDel, bool IsOnlyHitTarget,
                   bool IsFollowTarget) {
  clsBaseFighter& attacker = context.Attacker;
  Shot shot{.Id = MissileId.Int(),
            .SkillId = context.Skill.SkillId,
            .MissileSerialNum = MissileSerialNum,
            .Target = IsFollowTarget ? Target : nullptr,
            .FlyingType = IsOnlyHitTarget ? FlyingType::OnlyTarget : FlyingType::Plain,
            .IsNotBoom = IsNotBoom};

  ActAfter(attacker, DelayFrame,
           [=, &attacker, aimed = Ref(IsUseTarget ? Target : nullptr)]() mutable {
             const Vec3& from = attacker.GetPosition();
             const double forward = FiringDirection(attacker);
             const std::optional<Vec3> aim = aimed ? aimed->GetPosition() : FinalPos;
             shot.RadianX = aim ? math::Point2Rotation(from, *aim) : forward + OffsetFaceRad;
             shot.StartPos =
                 from + StepTowards(forward + OffsetRad) * OffsetDistance + Vec3{0, OffsetY, 0};
             if (IsTargetPosDel && aim) shot.TargetPos = {aim->x, aim->z};
             attacker.shooting.ShootEmit(shot);
           });
}

Fighters EnemiesInCone(const clsBaseFighter& attacker, double degrees, double range) {
  const Vec3& from = attacker.GetPosition();
  Fighters found;
  roster().ForReaching(from, range, [&](clsBaseFighter& other) {
    if (!other.IsAlive() || !attacker.IsEnemyOf(other, false)) return;
    if (GroundDistance(from, other.GetPosition()) > range + other.GetRadius()) return;
    const double aside = math::RelativeAngle(from, attacker.GetRotationY(), other.GetPosition());
    if (std::abs(aside) <= degrees / 2) found.push_back(&other);
  });
  return found;
}

// A volley that comes out of the air behind the enemies in a cone.
void Wormhole(SkillContext& context, Id<MissileRow> MissileId, double CheckAngle, double CheckRange,
              int CreateNum, int RangeAngle, int MinDistance, int MaxDistance, int MinHeight,
              int MaxHeight, int DelayFrame, bool IsNotRandom) {
  clsBaseFighter& attacker = context.Attacker;
  const Fighters candidates = EnemiesInCone(attacker, CheckAngle, CheckRange);
  if (candidates.empty()) return;
  const int count = static_cast<int>(candidates.size());
  Fighters picks;
  for (int i = 0; i < CreateNum; ++i) {
    picks.push_back(candidates[IsNotRandom ? i % count : host().time.Random(0, count - 1)]);
  }
  if (attacker.IsPlayer()) ShowLockMarks(attacker, picks, DelayFrame);

  ActAfter(attacker, DelayFrame, [=, &attacker, SkillId = context.Skill.SkillId] {
    for (const Ref<clsBaseFighter>& target : picks) {
      if (!target) continue;
      const double aside = math::Radians(host().time.Random(-RangeAngle / 2, RangeAngle / 2));
      const double distance = host().time.Random(MinDistance, MaxDistance);
      const Vec3 place =
          target->GetPosition() + StepTowards(target->GetRotationY() + aside) * distance;
      attacker.shooting.ShootEmit(
          {.Id = MissileId.Int(),
           .StartPos = AboveGround(place, host().time.Random(MinHeight, MaxHeight)),
           .RadianX = math::Point2Rotation(place, target->GetPosition()),
           .SkillId = SkillId,
           .Target = target,
           .FlyingType = FlyingType::OnlyTarget});
    }
  });
}

}  // namespace

void AddMissileFuncs(RuleBook<SkillContext>& book) {
  const Value nil;
  book.Add<CreateMissile>("创建子弹", {nil, 0, false, 0, 0, nil, nil});
  book.Add<LaunchMissile>("发射子弹", {0, false, 0, 0, false, nil, nil, false, false, false});
  book.Add<Wormhole>("虫洞", {false});
}

}  // namespace SkillFuncs
