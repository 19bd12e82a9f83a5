#pragma once

#include "core/pool.h"
#include "host/nullObject.h"
#include "host/scene/transform.h"

// Kept and given back for the renderer, without any other effect.
struct RenderHints {
  double clippingDistance = 0;
  bool ignoresCameraClipping = false;
  bool castsShadow = false;
  bool receivesShadow = false;
  double maxHeight = 0;
  int effectLevel = 1;
  int workingLevel = 1;
  bool transitions = false;
};

// Whatever has a place in the 3-D world: it stands there itself, or hangs on another node. It has
// one parent at a time.
class SceneNode : public HostObject {
 public:
  explicit SceneNode(Sweep* sweep) : HostObject(sweep) {}
  ~SceneNode() override;
  static SceneNode& Null() { return FreshNull<SceneNode>(); }

  // In the space of the parent.
  Vec3 GetPosition() const { return m_Position; }
  void SetPosition(const Vec3& position);
  Vec3 GetRotation() const { return m_Rotation; }  // (x, yaw, z) in radians
  void SetRotation(const Vec3& rotation);
  double GetScale() const { return m_Scale; }
  void SetScale(double scale);

  const Transform& WorldTransform() const {
    if (m_Stale) PlaceInWorld();
    return m_World;
  }
  Vec3 WorldPosition() const { return WorldTransform().origin; }
  Vec3 ToWorld(const Vec3& point) const { return WorldTransform().ToWorld(point); }
  Vec3 ToLocal(const Vec3& point) const { return WorldTransform().ToLocal(point); }

  // Hidden nodes still run and can be hit.
  bool IsVisible() const { return m_Visible; }
  void SetVisible(bool visible) { m_Visible = visible; }
  bool IsShown() const;  // with all its parents
  // Shifts only the picture.
  Vec3 GetOffset() const { return m_Offset; }
  void SetOffset(const Vec3& offset) { m_Offset = offset; }
  RenderHints hints;

  // Takes the child from its parent. What hangs on a node lives as long as the node.
  void AddChild(const Ref<SceneNode>& child);
  void Detach();  // harmless without a parent
  Ref<SceneNode> GetParent() const { return m_Parent; }
  const PoolVector<SceneNode*>& Children() const { return m_Children; }  // in no order
  bool IsFreed() const { return !IsHeld() && !m_Parent; }                // goes with the next sweep

 protected:
  virtual Transform LocalTransform() const;
  bool IsContained() const override { return m_Parent != nullptr; }

  // The node or what it is made of has moved: all that was worked out from it is out of date.
  void MarkMoved() const;
  unsigned Moves() const { return m_Moves; }

 private:
  void PlaceInWorld() const;

  SceneNode* m_Parent = nullptr;
  bool m_Visible = true;
  mutable bool m_Turned = false;  // or scaled, since the axes of m_Local were worked out
  mutable bool m_Stale = true;    // m_World; then those of all children are too
  mutable unsigned m_Moves = 0;
  Vec3 m_Position;
  double m_Scale = 1;
  PoolVector<SceneNode*> m_Children;
  mutable Transform m_World;
  mutable Transform m_Local;
  Vec3 m_Rotation;
  Vec3 m_Offset;
  std::size_t m_PlaceInParent = 0;
};
