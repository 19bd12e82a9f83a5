/*
 * Works out a missile's step for the frame and keeps its position, age and distance flown. Settle
 * needs the start position and the heading, and Begin needs the circle's centre from Settle. In a
 * frame, Age comes before OnOffsetUpdate, whose parabola and circle count from frame 1. The step
 * then waits beside the old position, so that the way between them can be tested, until
 * OnPositionUpdate adds it.
 */
#include "combat/missile/missileFlight.h"

#include <cmath>

#include "base/client.h"
#include "base/const.h"
#include "combat/fighter/fighter.h"
#include "core/math.h"
#include "world/object/ground.h"

namespace {

Vec3 SocketOrFeet(const clsBaseFighter& fighter, Name socket) {
  const Model* const model = fighter.body.Get();
  const Ref<SceneNode> node = model ? model->Child(socket) : nullptr;
  return node ? node->WorldPosition() : fighter.GetPosition();
}

}  // namespace

void MissileFlight::Settle(clsBaseFighter& shooter) {
  const Vec3 muzzle = m_Position - shooter.GetPosition();
  // For Follow, which uses the level length and the height. A row offset of (0, 0, 2) and a muzzle
  // at (0, 1, -3) from the shooter give (0, 1, 5): 5 ahead and 1 up.
  m_InitPos = m_Row.InitPos + Vec3{-muzzle.x, muzzle.y, -muzzle.z};
  m_CenterOffset = missileMotion::TranslatePos(m_Row.InitPos, heading);
  m_CircleCenter = m_Position = m_Position + m_CenterOffset;
  if (m_Row.MoveType == MissileRow::Move::CircleShooter && !CenterTarget) CenterTarget = &shooter;
}

void MissileFlight::Begin() {
  if (!m_Row.Circles()) return;
  m_Position = m_CircleCenter + missileMotion::CirclePoint(m_Row.MoveParams[1], 0, heading);
}

void MissileFlight::BeginLeg() {
  m_Frames = 0;
  m_TotalDistance = m_TotalDistanceY = 0;
}

void MissileFlight::SetCurLife(double ms) {
  // Rounded up to whole frames: at 30 frames a second, 50 ms would become 2 frames.
  m_Frames = static_cast<int>(std::ceil(ms * Const::FPS / 1000));
}

void MissileFlight::OnOffsetUpdate(const Frame& frame) {
  using enum MissileRow::Move;
  switch (m_Row.MoveType) {
    case Line: step = LineStep(frame); break;
    case Parabola:
      // ThrowRate stretches the way ahead but not the rise, and gravity takes neither rate. A
      // speed of 600 at a SpeedRate of 50 and a ThrowRate of 120 becomes 360.
      step = missileMotion::ParabolaStep(
          {Scaled(0) * ThrowRate / 100, Scaled(1), m_Row.MoveParams[2]}, heading.yaw, m_Frames);
      break;
    case Circle:
    case CircleShooter: step = CircleStep(); break;
    case Follow: {
      // The position is set outright and the step left empty, so nothing is added to the distance
      // flown.
      const Vec3 ahead = StepTowards(frame.shooter.GetRotationY() + Const::PI);
      m_Position = frame.shooter.GetPosition() + ahead * std::hypot(m_InitPos.x, m_InitPos.z);
      m_Position.y += m_InitPos.y;
      step = {};
    }
  }
}

Vec3 MissileFlight::LineStep(const Frame& frame) {
  const double speed = Scaled(0);
  // The length of SpeedDir counts too: one of length 2 doubles the speed.
  if (SpeedDir) return *SpeedDir * (speed / Const::FPS);
  if (Target) {
    const Vec3 way = GetAimPoint(*Target) - m_Position;
    return missileMotion::TurnedTowards(GetDir(), way, DeltaRad) * (speed / Const::FPS);
  }
  if (frame.isTakenOver) return step;

  // The initial pair agrees, as a heading of zeros points along +z, so an unturned missile needs
  // no calculation.
  if (heading != m_KnownHeading) {
    m_KnownHeading = heading;
    m_KnownDirection = missileMotion::DirectionOf(heading);
  }
  const double extra =
      frame.hasStruck ? 0 : missileMotion::FadingSpeed(BreakSpeed, BreakTime, GetCurLife());
  return m_KnownDirection * ((speed + extra) / Const::FPS);
}

Vec3 MissileFlight::CircleStep() {
  const auto pointAfter = [this](int frames) {
    const double degrees = Scaled(0) * frames / Const::FPS;
    return m_CircleCenter + missileMotion::CirclePoint(m_Row.MoveParams[1], degrees, heading);
  };
  // Taken around the old centre, before the centre moves, so that the step carries the missile
  // along with its target. With the new centre in both points that movement would cancel out.
  const Vec3 before = pointAfter(m_Frames - 1);
  if (CenterTarget) m_CircleCenter = SocketOrFeet(*CenterTarget, "center"_n) + m_CenterOffset;
  return pointAfter(m_Frames) - before;
}

std::optional<Vec3> MissileFlight::OnRotationUpdate(const clsBaseFighter& shooter) {
  if (m_Row.MoveType == MissileRow::Move::Follow) return FollowRotation(shooter);
  // The step is remembered in the same test. An empty one is not, so the effect keeps its last
  // turn while the missile stands still.
  if (step == Vec3() || std::exchange(m_TurnedToStep, step) == step) return {};
  const missileMotion::Heading way = missileMotion::Along(step);
  // The effect is turned half round from its way: a yaw of 3/2 pi becomes 5/2 pi, and fmod brings
  // it to 1/2 pi.
  return Vec3{way.pitch, std::fmod(way.yaw + Const::PI, Const::PIPI), heading.roll};
}

// The hero aims it with the camera.
Vec3 MissileFlight::FollowRotation(const clsBaseFighter& shooter) const {
  constexpr int kAimsLevel = 35021;
  const bool isAimed = shooter.IsHero() && shooter.GetUseMid() != kAimsLevel;
  const double pitch =
      isAimed ? missileMotion::Along(host().camera.Forward()).pitch : shooter.GetRotation().x;
  return {pitch, shooter.GetRotationY(), 0};
}

void MissileFlight::OnPositionUpdate() {
  m_TotalDistance += std::sqrt(math::dot(step, step));
  // Counts both ways: 3 up and 3 down make 6.
  m_TotalDistanceY += std::abs(step.y);
  m_Position = GetNewPosition();
}

Vec3 MissileFlight::GetDir() const {
  return step == Vec3() ? missileMotion::DirectionOf(heading) : math::normalize(step);
}

Vec3 MissileFlight::GetAimPoint(const clsBaseFighter& target) const {
  return SocketOrFeet(target, TargetSocketName);
}
