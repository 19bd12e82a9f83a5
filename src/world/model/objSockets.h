#pragma once

#include "host/scene/sceneNode.h"

class clsSceneObj;

// The two sockets that are asked for all the time: "bloodpoint" over the head, and "center".
class ObjSockets {
 public:
  explicit ObjSockets(clsSceneObj& owner) : m_Owner(owner) {}

  SceneNode* GetBloodNode() const { return m_BloodNode.Get(); }  // or none
  SceneNode* GetCenterNode() const { return m_CenterNode.Get(); }

  // In the world, as they are now. Without the socket: 100 above the object.
  Vec3 GetBloodPoint() const { return PointOf(m_BloodNode); }
  Vec3 GetCenterPoint() const { return PointOf(m_CenterNode); }
  // In the design space, and the depth: below 0 behind the camera.
  Vec3 GetBloodScenePos() const;
  Vec3 GetCenterScenePos() const;

  void LookUp();  // the model has changed or loaded

 private:
  Vec3 PointOf(const Ref<SceneNode>& node) const;

  clsSceneObj& m_Owner;
  Ref<SceneNode> m_BloodNode, m_CenterNode;
};
