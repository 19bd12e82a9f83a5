// The missiles that a missile sends out, into its own bullet.

#include "base/setting.h"
#include "combat/fighter/fighter.h"
#include "combat/missile/bullet.h"
#include "combat/missile/missile.h"
#include "combat/missile/missileTargets.h"

// Walks one list of flags that covers the row's entries first and then SubMissiles: with 2 entries
// in the row, index 3 is SubMissiles[1]. A flag is set just before its missile goes into the
// bullet, so an entry that could not fire yet is tried again at the next call.
void clsMissile::OnSubMissilesCall() {
  const std::size_t ofRow = row.SubMissiles.size();
  bool isRowWaiting = false;  // an entry that finds nobody holds back those after it
  for (std::size_t i = 0; i < m_CalledSubMissile.size(); ++i) {
    const bool isOfRow = i < ofRow;
    if (m_CalledSubMissile[i] || (isOfRow && isRowWaiting)) continue;
    const SubMissile& entry = isOfRow ? row.SubMissiles[i] : SubMissiles[i - ofRow];
    // While m_bNeedReset is set, which Boom does when a behaviour answers true, the entries still
    // open go out whatever their condition says.
    if (!m_bNeedReset && !CanCallSubMissile(entry)) continue;

    MissileInfo child = GeneMissile(entry);
    if (isOfRow && entry.condition == SubMissile::When::Reloaded) {
      isRowWaiting = !AimAtSomebodyNear(child, entry);
      if (isRowWaiting) continue;
    }
    m_CalledSubMissile[i] = true;
    m_Bullet.AddMissile(child);
  }
}

// For Reloaded the parameter is no threshold: it is the wait that AimAtSomebodyNear sets
// afterwards.
bool clsMissile::CanCallSubMissile(const SubMissile& entry) const {
  using enum SubMissile::When;
  switch (entry.condition) {
    case Life: return flight.GetCurLife() >= entry.parameter;
    case Distance: return flight.GetTotalDistance() >= entry.parameter;
    case End: return m_bDestroyed;
    case Hit: return entry.parameter == 0 || entry.parameter == static_cast<int>(m_HitType);
    case LifeOrEnd: return m_bDestroyed || flight.GetCurLife() >= entry.parameter;
    case Reloaded: return m_Fighter.OldBulletCDTime <= 0;
    default: return false;
  }
}

MissileInfo clsMissile::GeneMissile(const SubMissile& entry) const {
  const bool isFromMuzzle = entry.condition == SubMissile::When::LifeOrEnd;
  // Without SpeedDir the child takes yaw and pitch from the way that the missile really flies,
  // such as the fall of a parabola; its roll comes from the heading in both cases.
  const missileMotion::Heading heading =
      flight.SpeedDir ? flight.heading : missileMotion::Along(flight.GetDir());

  MissileInfo child;
  child.Id = entry.id;
  child.StartPos =
      isFromMuzzle ? m_Fighter.GetPosition() + m_Bullet.GetShot().Offset : flight.GetPosition();
  child.RadianX = heading.yaw;
  child.RadianY = heading.pitch;
  child.RadianZ = flight.heading.roll;
  child.SpeedDir = flight.SpeedDir;
  child.CenterTarget = flight.CenterTarget;

  child.Target = flight.Target;
  child.AiTarget = info.AiTarget;
  child.TargetType = info.TargetType;
  child.TargetPos = info.TargetPos;
  child.IsOnlyHitTarget = info.IsOnlyHitTarget;
  child.WasAimed = info.WasAimed;

  child.SkillId = info.SkillId;
  child.AtkType = info.AtkType;
  child.AttackAttr = info.AttackAttr;
  child.DamageRate = info.DamageRate;
  // The bonus travels in a field of its own and DamageRate stays unmultiplied: a rate of 80 with a
  // bonus of 150 goes on as 80 and 150, not as 120.
  child.InitDamageBonus = bonus.GetTotalDamageBonus();
  child.ArmourPiercingRate = info.ArmourPiercingRate;
  child.UnActiveSpecialInfo = info.UnActiveSpecialInfo;
  return child;
}

// The missile is used up by it.
bool clsMissile::AimAtSomebodyNear(MissileInfo& child, const SubMissile& entry) {
  const double range = CONST()["COMBAT_CONST"_n]["FOX_ATT_RANGE"_n].Number(100);
  child.Target = GetRandomTargetInRange(*this, range);
  // Leaves before life and wait are touched, so a search that finds nobody costs the missile
  // nothing.
  if (!child.Target) return false;
  flight.SetCurLife(m_TotalLife);
  // The wait belongs to the shooter, so it holds back the Reloaded entries of his other missiles
  // too.
  m_Fighter.OldBulletCDTime = static_cast<int>(entry.parameter);
  return true;
}
