/*
 * Keeps the tree of nodes and works out world transforms only when they are read. A change marks
 * the node and all below it as stale; the next read rebuilds the node's transform from its
 * parent's, which is brought up to date first. So a node that is up to date has no stale parent,
 * and MarkMoved relies on this.
 */
#include "host/scene/sceneNode.h"

#include <utility>

SceneNode::~SceneNode() {
  // Each child detached leaves m_Children, so the loop ends and no child keeps a pointer to a dead
  // parent.
  Detach();
  while (!m_Children.empty()) m_Children.back()->Detach();
}

void SceneNode::SetPosition(const Vec3& position) {
  m_Position = position;
  MarkMoved();
}

void SceneNode::SetRotation(const Vec3& rotation) {
  if (rotation == m_Rotation) return;
  m_Rotation = rotation;
  m_Turned = true;
  MarkMoved();
}

void SceneNode::SetScale(double scale) {
  m_Scale = scale;
  m_Turned = true;
  MarkMoved();
}

Transform SceneNode::LocalTransform() const {
  // The sines and cosines are worked out again only after a turn or a new scale. A mere move
  // replaces the origin.
  if (std::exchange(m_Turned, false)) m_Local = Transform::Of({}, m_Rotation, m_Scale);
  m_Local.origin = m_Position;
  return m_Local;
}

void SceneNode::PlaceInWorld() const {
  m_World = LocalTransform();
  if (m_Parent) m_World = m_Parent->WorldTransform() * m_World;
  m_Stale = false;
}

bool SceneNode::IsShown() const { return m_Visible && (!m_Parent || m_Parent->IsShown()); }

void SceneNode::AddChild(const Ref<SceneNode>& child) {
  if (IsNull() || !child) return;
  // A loop in the tree would send MarkMoved and IsShown round without end.
  for (const SceneNode* node = this; node; node = node->m_Parent) {
    Assert(child != node, "a node cannot hang on itself");
  }
  child->Detach();
  child->m_Parent = this;
  child->m_PlaceInParent = m_Children.size();
  m_Children.push_back(child.Get());
  child->MarkMoved();
}

void SceneNode::Detach() {
  if (!m_Parent) return;
  PoolVector<SceneNode*>& siblings = std::exchange(m_Parent, nullptr)->m_Children;
  // The last sibling fills the gap and takes over the index. Of A, B, C without A, there remain C,
  // B.
  siblings[m_PlaceInParent] = siblings.back();
  siblings.back()->m_PlaceInParent = m_PlaceInParent;
  siblings.pop_back();
  MarkMoved();
  SuspectLost();
}

void SceneNode::MarkMoved() const {
  // The children of a stale node are stale already. Several changes between two reads therefore
  // count as one move.
  if (m_Stale) return;
  m_Stale = true;
  ++m_Moves;
  for (const SceneNode* child : m_Children) child->MarkMoved();
}
