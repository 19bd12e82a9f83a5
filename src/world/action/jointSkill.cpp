/*
 * Opens a joint skill in two steps. The caster turns to the target at once; the closure given back
 * later moves it there and brings in the partner. Both steps share a copy of the skill's data and
 * the caster's first position. The caster is placed before the partner, whose place is reckoned
 * from the caster's new position and yaw.
 */
#include "world/action/jointSkill.h"

#include "base/client.h"
#include "core/math.h"
#include "world/object/battleHooks.h"
#include "world/object/clsSceneObj.h"
#include "world/object/ground.h"

namespace {

Vec3 JointTargetPos(const FetterSkillInfo& info) {
  return info.Target ? info.Target->GetPosition() : info.TargetPos;
}

// Before the target, on the side that the caster has come from.
Vec3 JointCasterPos(const FetterSkillInfo& info, const Vec3& start) {
  const Vec3 target = JointTargetPos(info);
  const double distance = math::distance3(start, target);
  Vec3 place = target;
  if (info.FetterSkillDist > 0 && distance > 0) {
    // From a start 10 away with a FetterSkillDist of 4, this is the point 4 from the target. A
    // distance of 0 is kept out of the division.
    place = target + (start - target) * (info.FetterSkillDist / distance);
    place = host().world.CheckScenePath(target, {place.x, target.y, place.z});
  }
  const bool isReachable = info.Target && !info.Target->IsNoPathTo();
  // Without a target that can be reached, the way is checked from the caster's own start instead.
  return isReachable ? place : host().world.CheckScenePath(start, place);
}

void BringPartner(const clsSceneObj& caster, const FetterSkillInfo& info) {
  clsSceneObj* const partner = info.PartnerObj.Get();
  if (info.FetterPartnerId == 0 || !partner || partner->GetHp() <= 0) return;
  // x is an angle in degrees from the caster's yaw, y a distance. Without them the partner joins
  // from where it stands.
  if (const std::optional<Vec2>& beside = info.FetterSkillPos) {
    const Vec3 way = StepTowards(caster.GetRotationY() + math::Radians(beside->x)) * beside->y;
    const Vec3 place =
        host().world.CheckScenePath(caster.GetPosition(), caster.GetPosition() - way);
    partner->SetPosition(place);
    partner->SetRotationY(info.Target ? math::Point2Rotation(info.Target->GetPosition(), place)
                                      : caster.GetRotationY());
  }
  partner->JoinFetterSkill(info.FetterPartnerId);
}

}  // namespace

Closure<void(bool)> StartJointSkill(clsSceneObj& caster, const FetterSkillInfo& info) {
  caster.m_IsFetterSkill = true;
  if (info.PartnerObj && caster.GetBattle()) {
    caster.GetBattle()->OnFetterSkill(caster, *info.PartnerObj);
  }
  FetterSkillInfo kept = info;
  // Kept for a closure that runs without a Target.
  kept.TargetPos = JointTargetPos(info);
  const Vec3 start = caster.GetPosition();
  caster.SetRotationY(math::Point2Rotation(kept.TargetPos, start));

  return [&caster, kept, start](bool) {
    // The caster may have died before the closure runs.
    if (caster.IsDead()) return;
    caster.SetPosition(JointCasterPos(kept, start));
    caster.SetRotationY(math::Point2Rotation(JointTargetPos(kept), start));
    BringPartner(caster, kept);
  };
}
