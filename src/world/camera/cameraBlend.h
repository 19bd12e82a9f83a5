#pragma once

#include <optional>

#include "core/vec.h"

class AnimEvent;
class clsSceneObj;

// Where the follow camera stands.
struct Framing {
  double distance = 0, height = 0, yaw = 0;
  Vec3 parallelOffset;
};

// Glides of the follow camera, one step a frame. They begin only for the scene's hero while no
// animation has bound the camera, and take 9 frames unless told otherwise.
class CameraBlend {
 public:
  using Frames = std::optional<int>;

  explicit CameraBlend(clsSceneObj& owner) : m_Owner(owner) {}

  void ChangeCameraDistance(double Percent, Frames frames = {});  // a share of the usual one
  void ChangeCameraHeight(double Height, Frames frames = {});
  void ChangeCameraRad(double Yaw, Frames frames = {});
  void ChangeCameraPOffset(const Vec3& StartOffset, const Vec3& TargetOffset);
  void ChangeCameraFov(double StartFov, double TargetFov, Frames frames = {});
  void StopAllAniCamera();

  bool IsRunning() const { return m_OnAniCameraUpdate; }
  void Step();

  // The yaw glides to behind the hero, not to a fixed one.
  void SetTargetCamRadFlag(bool on);
  void DropTargetHeight() { m_Height.target.reset(); }

  // For animations: their cues, their end, and the way into and out of a shot.
  void OnAniCameraHeight(const AnimEvent& data);
  void OnAniCameraRad(const AnimEvent& data);
  void OnActionComplete();
  void RecordCamInfo();  // stops, and keeps the framing to come back to
  void ReturnAtOnce();
  void ReturnFrom(const Framing& shot);

 private:
  struct Count {
    int count = 0;
    int maxCount = 0;
  };
  struct Channel {
    std::optional<double> start, target;
    std::optional<Count> own;  // else it goes by the main count
  };

  bool CanStart() const;
  void Start(Channel& channel, double from, double to, int frames);
  void StartMain(int frames);
  static double Advance(Channel& channel, double mainShare, std::optional<double>& now);
  double BaseDistance() const;
  Vec3 UsualPOffset() const;
  void ResetAllCamCount();
  void Finish();

  clsSceneObj& m_Owner;
  bool m_OnAniCameraUpdate = false;
  Channel m_Dist, m_Height, m_Rad, m_Fov;
  std::optional<Vec3> m_ResetCamStPOffset, m_TargetCamPOffset;
  int m_ResetCamCount = 0;
  Frames m_ResetCamMaxCount;
  Frames m_ResetCamRadDoMaxCount;  // of the last yaw glide; the distance takes as long
  bool m_TargetCamRadFlag = false;
  bool m_InAniCameraRadChange = false;  // a cue has set the yaw target
};
