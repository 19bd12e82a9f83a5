#pragma once

#include <array>

#include "core/closure.h"
#include "core/name.h"
#include "drama/cameraPath.h"
#include "host/scene/sceneNode.h"

// The cut-scene camera. It takes the camera of the scene from the game and gives it back.
class clsCameraMgr {
 public:
  static constexpr double DefulatViewDistance = 200;

  ~clsCameraMgr() { StopMoves(); }

  void BeginDrama();
  // Nothing happens while the game has the camera. Unless `bindHero`, it follows nobody from then
  // on, and the next end gives it back to whom it followed.
  void EndDrama(bool bindHero = true);
  bool IsUsingDramaCamera() const { return m_bUsingDramaCamera; }

  // Measured if no cut has set them yet, or with NoUseCache. That also measures the distance.
  ViewAngles GetCurCameraAngle(bool NoUseCache = false);
  double GetCurCameraRAngle() const { return m_Angles.R; }
  double GetCurViewDistance() const { return m_CurViewDistance; }

  // An actor is named by its alias; without one the place is the origin.
  static Vec3 GetPosByName(Name TargetName, const Vec3& Offset = {});

  // ---- Cuts. One to an actor is of him, and so are the moves after it.

  void CameraUpdateTo1(const ViewAngles& angles, double ViewDistance, const Vec3& TargetPos,
                       Name TargetName);
  void CameraUpdateTo2(const Vec3& SrcPos, const Vec3& TargetPos, Name TargetName, double RAngle);
  void CameraUpdateTo3(const Vec3& SrcPos, const ViewAngles& angles, double ViewDistance);
  // At a socket of the actor. The horizontal angle counts from its yaw.
  void CameraUpdateTo4(ViewAngles angles, double ViewDistance, Name TargetName, Name SocketName);

  // ---- Moves, one step a frame. Of each kind one runs; moves of different kinds join.

  using OnArrival = Closure<void()>;
  struct Turn {
    double amount = 0, speed = 0;  // degrees, and degrees a frame
  };
  struct Turns {
    Turn H, V, R;
  };
  struct Goal {  // what is left out stays
    std::optional<Vec3> EndPos;
    std::optional<double> H, V, R;
  };
  void CameraTranslateTo(const Goal& goal, double Time, OnArrival Callback);
  void CameraMove(const std::optional<Vec3>& EndPos, double Speed, const Turns& turns,
                  const std::optional<Vec3>& TargetPos, OnArrival Callback);
  void CameraViewRotate(const Turns& turns, OnArrival Callback);
  void CameraRotate(Turn turn, const Vec3& Center, const std::optional<Vec3>& TargetPos,
                    OnArrival Callback);
  void CameraHorizontalRotate(Turn turn, const Vec3& Center, const std::optional<Vec3>& TargetPos,
                              OnArrival Callback);

 private:
  enum Kind { kTranslate, kStraight, kView, kOrbit, kLevelOrbit, kKinds };

  CameraPath Turning(const Turns& turns);
  void Start(Kind kind, CameraPath path, OnArrival Callback);
  void StopMoves();
  void LookAt(const Vec3& SrcPos, const Vec3& DstPos);
  static void SetSubject(Name TargetName);

  bool m_bUsingDramaCamera = false;
  ViewAngles m_Angles;
  bool m_HasAngles = false;
  double m_CurViewDistance = DefulatViewDistance;
  std::array<int, kKinds> m_Timers{};

  // The game's camera.
  Ref<SceneNode> m_PreFollowNode;
  Vec3 m_PreCameraOffset, m_PreCameraParallelOffset;
};
