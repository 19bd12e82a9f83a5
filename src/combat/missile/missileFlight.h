#pragma once

#include <optional>

#include "base/const.h"
#include "combat/missile/missileMotion.h"
#include "combat/missile/missileRow.h"

// Where a missile is, and where it goes in this frame. Behaviours steer it through the public
// fields.
class MissileFlight {
 public:
  explicit MissileFlight(const MissileRow& row) : m_Row(row) {}

  // Moves the start by the row's offset, once the heading is known.
  void Settle(clsBaseFighter& shooter);
  void Begin();  // at its first point
  void BeginLeg();

  struct Frame {
    const clsBaseFighter& shooter;
    bool isTakenOver;  // by a behaviour: without a target a line keeps its last step
    bool hasStruck;
  };
  void Age() { ++m_Frames; }
  void OnOffsetUpdate(const Frame& frame);
  // Of its effect; none while that need not turn.
  std::optional<Vec3> OnRotationUpdate(const clsBaseFighter& shooter);
  void OnPositionUpdate();

  const Vec3& GetPosition() const { return m_Position; }
  Vec3 GetNewPosition() const { return m_Position + step; }
  Vec3 GetDir() const;
  Vec3 GetAimPoint(const clsBaseFighter& target) const;

  // Of this leg.
  double GetCurLife() const { return m_Frames * 1000.0 / Const::FPS; }  // ms
  void SetCurLife(double ms);
  double GetTotalDistance() const { return m_TotalDistance; }
  double GetTotalDistanceY() const { return m_TotalDistanceY; }

  void SetStartPos(const Vec3& position) { m_Position = position; }  // before it settles

  Vec3 step;
  missileMotion::Heading heading;
  std::optional<Vec3> SpeedDir;  // goes before the heading and the target
  Ref<clsBaseFighter> Target, CenterTarget;
  Name TargetSocketName = "head"_n;
  double DeltaRad = 0;                   // the most that it turns to its target in a frame
  double SpeedRate = 100;                // percent
  double ThrowRate = 100;                // percent of a parabola's way
  double BreakSpeed = 0, BreakTime = 0;  // an extra speed, and the ms over which it fades

 private:
  double Scaled(std::size_t param) const { return m_Row.MoveParams[param] * SpeedRate / 100; }
  Vec3 LineStep(const Frame& frame);
  Vec3 CircleStep();
  Vec3 FollowRotation(const clsBaseFighter& shooter) const;

  const MissileRow& m_Row;
  Vec3 m_Position;
  int m_Frames = 0;
  double m_TotalDistance = 0, m_TotalDistanceY = 0;
  Vec3 m_InitPos;  // from the shooter, for one that follows it
  Vec3 m_CircleCenter, m_CenterOffset;

  // Most missiles fly straight: their angles are worked out once.
  missileMotion::Heading m_KnownHeading;
  Vec3 m_KnownDirection{0, 0, 1};
  Vec3 m_TurnedToStep;
};
