/*
 * Leads a missile through its life. The constructor takes over the shot's data, lets the init
 * behaviours change it and settles the flight; OnUpdate waits out the delay, loads the body and
 * then in each frame ages, steers, tests and moves the missile. OnDestroy lets go of the body,
 * gives sub-missiles a last turn and may run the skill's end phase. A missile sent on at a burst
 * starts a new leg in its next frame.
 */
#include "combat/missile/missile.h"

#include <cmath>

#include "base/battleClock.h"
#include "base/client.h"
#include "base/const.h"
#include "combat/fighter/fighter.h"
#include "combat/missile/behaviours.h"
#include "combat/missile/bullet.h"
#include "combat/skill/skillInfo.h"
#include "core/prefetch.h"

namespace {

const MissileRow& RowOfMissile(int Id) {
  const MissileRow* const row = MissileRow::kTable.Find(Id);
  if (!row) Fail("没找到飞行道具:" + std::to_string(Id));
  return *row;
}

}  // namespace

double DamageBonus::GetTotalDamageBonus() const {
  double total = inherited;
  for (const double factor : {gravity, distance, time, jump, plain, slaughter}) {
    // The percentages multiply: factors of 150 and 80 make 100 into 120, and a single 0 leaves
    // nothing.
    total = total * factor / 100;
  }
  return total;
}

// ---- Creation

clsMissile::clsMissile(clsBullet& bullet, const MissileInfo& creation)
    : row(RowOfMissile(creation.Id)),
      info(creation),
      body(row, *bullet.GetShooter()),
      bonus{.inherited = creation.InitDamageBonus},
      m_Bullet(bullet),
      m_Fighter(*bullet.GetShooter()),
      m_Uid(info.MUid != 0 ? info.MUid : shots().GenMissileUid()),
      m_Skill(info.SkillId != 0 ? SkillInfo::kTable.Find(info.SkillId) : nullptr),
      m_SpecialIdQue(row.GetSpecialIdQue(info.UnActiveSpecialInfo.get())),
      m_TotalLife(row.LifeTime),
      m_ShootTime(battleClock().NowMs()) {
  flight.SetStartPos(info.StartPos);
  flight.heading = {info.RadianX, info.RadianY, info.RadianZ};
  flight.SpeedDir = info.SpeedDir;
  flight.ThrowRate = info.ThrowRate;
  flight.CenterTarget = info.CenterTarget;
  flight.Target = info.Target;
  info.WasAimed |= info.Target.Alive();
  if (row.TargetType) info.TargetType = row.TargetType;
  // Comes before the init phase, whose behaviours may overwrite the heading set here.
  InitByFlyingType();

  body.PlayMuzzle(m_Fighter.GetPosition() + bullet.GetShot().Offset);
  RunInitPhase();
  flight.Settle(m_Fighter);
  // Sized only now, because the init phase may have added sub-missiles and each needs its flag.
  m_CalledSubMissile.resize(row.SubMissiles.size() + SubMissiles.size());
  body.PlayStartSound(flight.GetPosition());
  if (row.Single) m_Fighter.shooting.m_Missiles[row.id] = this;
}

void clsMissile::InitByFlyingType() {
  info.FlyingType = row.FlyingType.value_or(info.FlyingType);
  if (info.FlyingType == FlyingType::OnlyTarget) info.IsOnlyHitTarget = true;
  if (info.FlyingType != FlyingType::OneFighter || !flight.Target) return;
  // A missile for one fighter ignores the shot's angles and flies from its start straight at the
  // target.
  flight.heading =
      missileMotion::Along(flight.Target->GetPosition() - info.StartPos, flight.heading);
  flight.SpeedDir = missileMotion::DirectionOf(flight.heading);
}

void clsMissile::RunInitPhase() {
  bool isAimed = false, isPlaced = false;
  for (const SpecialFuncRow* const special : m_SpecialIdQue->init) {
    const bool result = special->behaviour->run(*this, *special);
    if (special->behaviour->kind == MissileBehaviour::Aims) isAimed = result;
    if (special->behaviour->kind == MissileBehaviour::Places) isPlaced = result;
  }
  // With a shot's yaw of 1 and InitDir.x of 0.2, a missile neither aimed nor placed gets 1.2, a
  // placed one 0.2, and one only aimed keeps what its behaviour set. Placing wins over aiming.
  if (isAimed && !isPlaced) return;

  auto& [yaw, pitch, roll] = flight.heading;
  if (isPlaced) flight.heading = {};
  yaw += row.InitDir.x;
  pitch += row.InitDir.y;
  roll += row.InitDir.z;
}

// ---- One frame

void clsMissile::OnUpdate() {
  if (m_bDestroyed || !m_Bullet.GetShooter()) return;
  Prefetch(body.GetEffect().Get());
  if (std::exchange(m_bNeedReset, false)) BeginLeg();
  if (body.HasMuzzle()) body.MoveMuzzle(m_Fighter.GetPosition() + m_Bullet.GetShot().Offset);
  if (!m_bLoad) {
    // Compares milliseconds without dividing: at 30 frames a second a delay of 100 skips three
    // updates and loads in the fourth.
    if (m_DelayFrames++ * 1000 < row.InitDelay * Const::FPS) return;
    Load();
  }
  if (IsLifeOver()) return OnDestroy();

  flight.Age();
  body.OnFrameUpdate();
  const bool isTakenOver = RunUpdatePhase();
  flight.OnOffsetUpdate({m_Fighter, isTakenOver, !m_HitRecord.empty()});
  // The step is known but not yet taken, so the collision tests the way ahead, and a ricochet can
  // still redirect it before OnPositionUpdate.
  CheckCollision();
  if (m_bDestroyed) return;

  OnSubMissilesCall();
  if (const auto rotation = flight.OnRotationUpdate(m_Fighter)) body.SetRotation(*rotation);
  flight.OnPositionUpdate();
  body.SetPosition(flight.GetPosition());
}

bool clsMissile::RunUpdatePhase() {
  for (const SpecialFuncRow* const special : m_SpecialIdQue->update) {
    if (special->behaviour->run(*this, *special)) return true;
  }
  return false;
}

void clsMissile::BeginLeg() {
  // The life already flown is read before flight begins its own leg. Of 3000 with 1000 used, 2000
  // remain, so being sent on does not renew the life.
  m_TotalLife = row.LifeTime - flight.GetCurLife();
  m_ShootTime = battleClock().NowMs();
  flight.BeginLeg();
  m_Bullet.DamagerAttenuation = clsBullet::kDamagerAttenuation;
  // The new leg may call every sub-missile again.
  m_CalledSubMissile.assign(m_CalledSubMissile.size(), false);
  rules.OpResume.clear();
}

void clsMissile::Load() {
  m_bLoad = true;
  flight.Begin();
  body.Load(info.AttackAttr);
  body.SetPosition(flight.GetPosition());
  const auto [yaw, pitch, roll] = flight.heading;
  // The body takes pitch before yaw, and is turned half a circle from the heading.
  body.SetRotation({pitch, yaw + Const::PI, roll});
}

bool clsMissile::IsLifeOver() const {
  constexpr double kNear = 100, kLongestWay = 30000;  // ms
  if (!info.TargetPos) return flight.GetCurLife() >= GetCurTotalLife();
  const Vec3& at = flight.GetPosition();
  const bool isThere =
      std::abs(info.TargetPos->x - at.x) < kNear && std::abs(info.TargetPos->y - at.z) < kNear;
  return isThere || flight.GetCurLife() >= kLongestWay;
}

double clsMissile::GetSecondsOfLeg() const {
  return (battleClock().NowMs() - m_ShootTime) / 1000.0;
}

// ---- The end

void clsMissile::OnDestroy() {
  // The flag goes up first, so a second call during the steps below does nothing.
  if (std::exchange(m_bDestroyed, true)) return;
  CutRefs();
  body.OnDestroy();
  // Without its shooter the missile ends quietly, with neither sub-missiles nor an end phase.
  if (!m_Bullet.GetShooter()) return;
  OnSubMissilesCall();
  if (m_Skill && m_Skill->SkillEndEffect && m_Fighter.IsRunHere()) RunEndPhase();
}

void clsMissile::RunEndPhase() {
  HitInfo end;
  end.IsMissileEnd = true;
  end.MissileId = row.id;
  end.MissileSerialNum = info.MissileSerialNum;
  end.HitPoint = flight.GetPosition();
  // Counts the entries of the hit record, and is 0 for a missile that struck nobody.
  end.HitObjCount = static_cast<int>(m_HitRecord.size());
  end.ValueCache = GetValueCache();
  m_Skill->Run(SkillPhase::End, m_Fighter, m_Fighter, end);
}

const Value& clsMissile::GetValueCache() {
  if (!m_ValueCache) m_ValueCache = Table();
  return m_ValueCache;
}
