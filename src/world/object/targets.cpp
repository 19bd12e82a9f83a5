/*
 * Chooses whom an object fights and where it goes to leave a warning volume. Lock and mark each
 * have two homes: the hero's go through the scene and the battle, everybody else's are held here,
 * so reader and writer must branch alike. GetAimedEnemy prefers the mark to the lock. NeedRush
 * finds a volume, waits, then takes its direction from the first free way out.
 */
#include "world/object/targets.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/const.h"
#include "core/math.h"
#include "world/object/battleHooks.h"
#include "world/object/ground.h"
#include "world/object/objWalk.h"

namespace {

// The ways out of a volume's shadow on the ground, the shortest first.
std::vector<Vec3> WaysOut(const Volume& volume, const Vec3& from) {
  Vec3 centre = volume.WorldPosition();
  // Brought to the height of from, so that the volume's own height enters neither the distances
  // nor the points.
  centre.y = from.y;
  if (volume.GetShape() == VolumeShape::Sphere) {
    const Vec3 radius = StepTowards(math::Point2Rotation(centre, from)) * volume.Radius();
    return {centre + radius, centre - radius};
  }

  const Vec3 half = volume.Size() * 0.5;
  std::vector<Vec3> points;
  for (const auto& [turn, reach] : {std::pair{0.0, half.z}, std::pair{Const::PI_2, half.x}}) {
    const Vec3 axis = StepTowards(volume.Yaw() + turn);
    const double now = math::dot(from - centre, axis);
    // now is how far from already stands along the axis. With reach 100 and now 30, the way ahead
    // is 70 and the way back 130.
    points.push_back(from + axis * (reach - now));
    points.push_back(from - axis * (reach + now));
  }
  std::ranges::stable_sort(points, {},
                           [&](const Vec3& point) { return math::Dist2D(from, point); });
  return points;
}

}  // namespace

// ---- Lock and mark

clsSceneObj* Targets::GetTargetEnemy() const {
  const clsBase3DScene* const scene = m_Owner.GetCurScene();
  if (!scene) return nullptr;
  return m_Owner.IsHero() ? AsSceneObj(scene->GetLockEnemy().Get()) : m_LockEnemy.Get();
}

clsSceneObj* Targets::NearestEnemy() const {
  if (!m_Owner.GetCurScene()) return nullptr;
  clsSceneObj* nearest = nullptr;
  double least = std::numeric_limits<double>::max();
  ForEachObj(*m_Owner.GetCurScene(), [&](clsSceneObj& other) {
    const double distance = math::Dist2D(m_Owner.GetPosition(), other.GetPosition());
    // On equal distances the first one walked stays, since only a strictly smaller distance
    // replaces it.
    if (distance >= least || other.GetHp() <= 0 || !m_Owner.IsEnemyOf(other, true)) return;
    least = distance;
    nearest = &other;
  });
  return nearest;
}

bool Targets::LockNearestEnemy(double ChangeEnemyDis) {
  const clsSceneObj* const now = GetTargetEnemy();
  if (now && GroundDistance(m_Owner.GetPosition(), now->GetPosition()) < ChangeEnemyDis) {
    // A non-hero lets a dead target within the distance go here, and the search for another waits
    // for the next call.
    if (now->GetHp() <= 0) m_LockEnemy = nullptr;
    return false;
  }
  clsSceneObj* const nearest = NearestEnemy();
  if (nearest && nearest == now) return false;
  // With nobody found this stores null, which clears the old lock, and the result is false.
  if (!m_Owner.IsHero()) {
    m_LockEnemy = nearest;
  } else if (BattleHooks* const battle = m_Owner.GetBattle()) {
    battle->SetLockEnemy(nearest);
    battle->UpdateLockUI(nearest != nullptr);
  }
  return nearest != nullptr;
}

clsSceneObj* Targets::GetRemindEnemy() const {
  if (!m_Owner.HasHeroUid()) return m_Enemy.Get();
  return m_Owner.GetBattle() ? m_Owner.GetBattle()->GetRemindEnemy() : nullptr;
}

void Targets::SetRemindEnemy(clsSceneObj* Enemy) {
  if (!m_Owner.HasHeroUid()) {
    m_Enemy = Enemy;
  } else if (BattleHooks* const battle = m_Owner.GetBattle()) {
    battle->SetRemindEnemy(Enemy);
  }
}

clsSceneObj* Targets::GetAimedEnemy() const {
  clsSceneObj* const marked = GetRemindEnemy();
  return marked ? marked : GetTargetEnemy();
}

void Targets::UnlockEnemy(bool suspend) {
  BattleHooks* const battle = m_Owner.GetBattle();
  if (!battle) return;
  // Changed only when there is a battle. ResumeLockEnemy passes false, which clears it, so a
  // second resume does nothing.
  m_bNeedResumeLockEnemy = suspend;
  battle->UnlockEnemy(suspend);
}

void Targets::ResumeLockEnemy() {
  if (m_bNeedResumeLockEnemy) UnlockEnemy(false);
}

// ---- Dodging

bool Targets::NeedRush(double Rate, double DelayTime) {
  const Name timer = "NeedRushTimer"_n;
  // Rate 100 is never below a roll and Rate 0 is below each; 30 passes on rolls up to 30. A
  // pending timer blocks a second dodge.
  if (Rate < host().time.Random(1, 100) || m_Owner.HasTimer(timer)) return false;
  const Ref<Volume> danger = IsInWarningArea();
  if (!danger) return false;
  m_Owner.CreateTimer(timer, DelayTime, false, [this, danger] {
    // The volume may be gone after the delay. The way out is worked out only now, from where the
    // object then stands.
    if (!danger) return;
    m_Owner.SetNextCmd("rush"_n);
    m_Owner.motion.Direction = math::Point2Rotation(m_Owner.GetPosition(), GetDodgePoint(*danger));
    m_Owner.InterruptCurSkill();
    m_Owner.ResetAutoFight();
  });
  return true;
}

Ref<Volume> Targets::IsInWarningArea() const {
  Ref<Volume> found;
  if (!m_Owner.GetCurScene()) return found;
  const Vec3& here = m_Owner.GetPosition();
  ForEachObj(*m_Owner.GetCurScene(), [&](const clsSceneObj& other) {
    if (found || !other.body.Get() || !m_Owner.IsEnemyOf(other, false)) return;
    found = host().models.WarningTest(other.GetEntity(), here.x, here.z);
  });
  return found;
}

Vec3 Targets::GetDodgePoint(const Volume& WarningBox) const {
  const Vec3& here = m_Owner.GetPosition();
  for (const Vec3& point : WaysOut(WarningBox, here)) {
    if (IsWayFree(here, point)) return point;
  }
  return here;
}

Vec3 Targets::GetSuitableDefaultPos(const Vec3& Pos) const {
  constexpr double kCell = Const::GRID_SIZE;
  const clsSceneObj* const master = FindObj(m_Owner.GetOwner());
  if (!master) return Pos;
  // With cells of 20, a place of 47 gives trunc(2.35) = 2 and the centre 2.5 * 20 = 50.
  const auto centre = [](double place) { return (std::trunc(place / kCell) + 0.5) * kCell; };
  const Vec3 step = StepTowards(math::Point2Rotation(Pos, master->GetPosition()));
  const double length = GroundDistance(Pos, master->GetPosition());
  // Half-cell steps, so that a cell crossed straight is not jumped over. If each tested point is
  // blocked, the result is the owner's exact position, not a cell centre.
  for (double gone = 0; gone <= length; gone += kCell / 2) {
    const Vec3 point = Pos + step * gone;
    if (!host().world.Blocked(point.x, point.z)) return {centre(point.x), 0, centre(point.z)};
  }
  return master->GetPosition();
}
