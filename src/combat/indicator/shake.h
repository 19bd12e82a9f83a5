#pragma once

#include <optional>
#include <span>

#include "base/module.h"
#include "core/vec.h"
#include "world/component/baseComp.h"

// Swings away from rest and back, evenly, each as far as the next of a cycle of rates says.
struct Swings {
  double distance = 0;
  int halfFrames = 0;  // from rest to a peak
  int count = 0;
  std::span<const double> rates;

  static Swings OfCamera(double ShakeDist, double ShakeUTime, int ShakeCount);
  static Swings OfBody();

  int Frames() const { return 2 * halfFrames * count; }  // 0 = no shake
  double At(int frame) const;                            // from 1; the last frame is at rest
};

// The one shake that the camera may be in. The fighter that has started it moves it on.
class CameraShake : public Module {
 public:
  void Start(const clsBaseComp& starter, const Swings& swings);  // ignored while one runs
  bool IsOf(const clsBaseComp& starter) const { return m_Starter == &starter; }
  void Step();
  void ResetCamera();  // ends it, whoever has started it

 private:
  void MoveLooseCamera(double shift);

  const clsBaseComp* m_Starter = nullptr;
  Swings m_Swings;
  int m_Frame = 0;
  Vec3 m_OrgCameraOffset;
  struct View {
    Vec3 eye, target;
  };
  std::optional<View> m_OrgView;  // of a camera that follows nobody
};

CameraShake& cameraShake();

// Lets a fighter shake the camera, and its own body when it is hit.
class clsCameraShakeComp : public Comp<CompType::CameraShakeComp> {
 public:
  explicit clsCameraShakeComp(clsSceneObj& owner) : Comp(owner) { m_Stop = true; }

  void DoShakeCamera(double ShakeDist, double ShakeUTime, int ShakeCount);
  void DoShakeBody();  // from the beginning

  void OnUpdate() override;
  void OnLeaveWorld() override;

 private:
  void ShakeBodyUpdate();

  Swings m_Body;
  int m_BodyFrame = 0;
};
