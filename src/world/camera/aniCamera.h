#pragma once

#include <memory>

#include "world/camera/cameraBlend.h"

// A point that is given beside, above and ahead of somebody who stands at `origin`, in the world.
Vec3 ParseCameraWorldPos(const Vec3& RelPoint, const Vec3& origin, double yaw);
// The framing in which the follow camera shows the view from Eye to Target.
Framing ParseCameraInfoByPos(const Vec3& Eye, const Vec3& Target, const Vec3& CamOffset,
                             const Vec3& FollowPoint);

// The camera keys of the hero's animations: they lead the follow camera into a shot, aim it, and
// hand it back.
class AniCamera {
 public:
  explicit AniCamera(clsSceneObj& owner);
  ~AniCamera();

  void OnAniCamera(const Vec3& Src, const Vec3& Dst, int mode, double Percent);
  void ResetAniCamera(bool Force = false);  // with a glide, or at once

 private:
  struct Shot;

  void BeginShot(const Vec3& Src, const Vec3& Dst);
  void BlendIntoShot(double Percent);
  void Aim(const Vec3& Src, const Vec3& Dst);

  clsSceneObj& m_Owner;
  std::unique_ptr<Shot> m_AniCameraOrgInfo;
  bool m_AniCameraNotAllow = false;  // a status has refused a key of this animation
};
