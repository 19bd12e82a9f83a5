#pragma once

#include "host/scene/sceneNode.h"

class App;

// The one camera of the 3-D world. It follows a node at a distance, a height and a yaw, or stands
// where it was put.
class Camera {
 public:
  explicit Camera(const App& app) : m_App(app) { SetFov(defaultFov); }

  // A node that is gone reads as none; the camera then stays where it is.
  void SetFollow(const Ref<SceneNode>& node);
  Ref<SceneNode> GetFollow() const { return m_Follow; }
  // From the followed node (not from the point looked at) to the eye. Kept while none is followed.
  void SetInfo(double distance, double height, double yaw);
  Vec3 GetInfo() const;
  // From the followed node to the point looked at.
  Vec3 GetOffset() const { return m_Offset; }
  void SetOffset(const Vec3& offset) { m_Offset = offset; }
  // Shifts eye and target: x to the camera's right, y up, z ahead.
  Vec3 GetParallelOffset() const { return m_ParallelOffset; }
  void SetParallelOffset(const Vec3& offset) { m_ParallelOffset = offset; }

  // Only while nothing is followed; ignored if eye and target are the same.
  void LookAt(const Vec3& eye, const Vec3& target, const Vec3& up = {0, 1, 0});
  void SetPosition(const Vec3& eye) { LookAt(eye, m_View.target, m_View.up); }

  Vec3 Eye() const { return Now().eye; }
  Vec3 Target() const { return Now().target; }
  // Of length 1.
  Vec3 Forward() const { return GetAxes().forward; }
  Vec3 Right() const { return GetAxes().right; }
  Vec3 Up() const { return GetAxes().up; }
  Vec3 Rotation() const;  // (x, yaw, z), the yaw as for models

  // A shot of a cut-scene lasts until the next cut, and may be of one.
  void Cut(const Ref<SceneNode>& subject = {});
  Ref<SceneNode> GetSubject() const { return m_Subject; }
  int CountCuts() const { return m_Cuts; }

  double GetFov() const { return m_Fov; }  // vertical, in degrees
  void SetFov(double degrees);

  // Device pixels with y UP, as if the picture filled the device, and the distance along the view.
  // That is below 0 behind the camera; x and y then go by its size.
  Vec3 Project(const Vec3& point) const;
  // The direction in which a touch point lies, given in device pixels with y down.
  Vec3 Towards(double x, double y) const;

  // Recorded.
  bool locked = false;
  bool wallTest = false;
  double defaultFov = 60;

  void Remember() { m_View = Now(); }  // for the frame: before nodes are freed

 private:
  struct View {
    Vec3 eye{0, 0, -1};
    Vec3 target;
    Vec3 up{0, 1, 0};
  };
  struct Axes {
    Vec3 right, up, forward;
  };
  View Now() const;
  Axes GetAxes() const { return AxesOf(Now()); }
  Axes AxesOf(const View& view) const;

  const App& m_App;
  Ref<SceneNode> m_Follow;
  double m_Distance = 0;
  double m_Height = 0;
  Vec3 m_Ahead{0, 0, -1};  // by the yaw
  Vec3 m_Offset;
  Vec3 m_ParallelOffset;
  double m_Fov = 0;
  double m_HalfHeight = 0;  // of the picture, at a distance of 1
  View m_View;              // while nothing is followed
  Ref<SceneNode> m_Subject;
  int m_Cuts = 0;
};
