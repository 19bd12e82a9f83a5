#pragma once

#include <optional>

#include "core/closure.h"
#include "core/vec.h"

class clsSceneObj;

// Units a frame, for the physics component.
struct Velocity {
  Vec3 step;
  bool IgnoreAirFriction = false;
  bool IsFixG = false;  // falls by the fixed gravity, not by the formula of its state
};

// What moves an object, besides its own steps. Components and action states act on it.
struct Motion {
  std::optional<Velocity> m_Speed;   // set through the object's SetSpeed
  std::optional<Vec2> m_ExtraSpeed;  // a drift along x and z, by a buff
  double m_SpeedY = 0;               // of its fall while it is idle
  double __SpeedRate = 1;            // of the walking animation
  bool m_IsRun = false;              // the last walk was to be a run

  int JumpSeq = 0;  // jumps since the last landing
  bool IsClearJumpFlag = false;
  bool IsHasAirAtk = false;

  std::optional<double> Direction;  // of a dodge, where no move command gives one
  // It faces its target wherever it walks, unless the second is set too.
  bool InFightFollowState = false;
  bool m_NotChangeFaceInMove = false;
  std::optional<double> m_ThirdCameraRadian;  // the camera's yaw on the client that drives it
};

// A turn that may take several frames. A direction counts from +z towards +x; who faces it has the
// yaw direction - pi.
class Turning {
 public:
  explicit Turning(clsSceneObj& owner) : m_Owner(owner) {}

  // Both give true when the turn is done at once. Unless IgnoreState, a longer one is played as the
  // command "turnleft" or "turnright".
  bool RotateTo(double direction, bool IgnoreState = false, Closure<void()> Callback = {});
  bool FaceTo(const clsSceneObj& TargetObj, bool IgnoreState = false,
              Closure<void()> Callback = {});

  bool IsRotating() const { return m_DstRotate.has_value(); }
  bool CanRotate() const;
  void OnRotateUpdate();  // one step; a fighter calls it each frame
  void Cancel();          // without the callback

 private:
  void Finish();

  clsSceneObj& m_Owner;
  std::optional<double> m_DstRotate;  // the yaw to come to
  double m_RotaSpeed = 0;
  Closure<void()> m_RotateCallback;
};

// Sinking into the ground and rising again.
class Burrow {
 public:
  using Done = Closure<void(bool finished)>;

  explicit Burrow(clsSceneObj& owner) : m_Owner(owner) {}

  // Without an animation each takes effect at once.
  void StartDunLand(Name Animation, double VerticalOffset, Done Callback = {});
  void StopDunLand(Name Animation = {}, Done Callback = {});
  bool IsDunLanding() const { return m_bDunLanding; }  // on its way down or up
  bool IsDunLandState() const { return m_bDunLand; }

  // Added to every height that the object is given.
  double GetVerticalOffset() const { return m_VerticalOffset; }
  Vec3 GetPlainPosition() const;  // without it
  void RefreshVerticalOffset(double offset);
  void ClearVerticalOffset() { RefreshVerticalOffset(0); }

 private:
  void Play(Name Animation, Done done);

  clsSceneObj& m_Owner;
  double m_VerticalOffset = 0;
  bool m_bDunLanding = false, m_bDunLand = false;
};
