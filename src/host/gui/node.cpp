/*
 * Keeps the tree of widgets and turns points from one node's space into another's. Parent and
 * child know each other by plain pointers that must agree, so AddChild and the removals change
 * both ends before they call OnChildrenChanged. Points go out to the device through ToDevice and
 * come back through FromDevice, and both climb the parents. Handlers lie in a list beside the
 * tree, and RunHandler calls them under the app's Guard.
 */
#include "host/gui/node.h"

#include <algorithm>
#include <cmath>

#include "core/math.h"
#include "host/gui/actionRuns.h"
#include "host/gui/gui.h"

Node::Node(Gui* gui, NodeKind kind)
    : HostObject(gui ? &gui->GetSweep() : nullptr), m_Gui(gui), m_Kind(kind) {
  // The rest is for the null object, which has no Gui: it is hidden, with scale, anchor point and
  // alpha at zero.
  if (gui) return;
  m_AnchorPoint = m_Scale = {};
  m_Alpha = 0;
  m_Color = 0;
  m_Visible = false;
}

// The children are not deleted with their parent: each loses its pointer to the dying node before
// SuspectLost is called on it.
Node::~Node() {
  if (m_Parent) std::erase(m_Parent->m_Children, this);
  for (Node* child : m_Children) {
    child->m_Parent = nullptr;
    child->SuspectLost();
  }
}

void Node::AddChild(const Ref<Node>& ref, bool lowest) {
  Node* child = ref.Get();
  if (IsNull() || !child) return;
  // A loop in the tree would keep the walks up the parents, as in IsIn and ToDevice, from ever
  // ending.
  Assert(!IsIn(*child), "a widget cannot be put into itself");
  // Done even if it is this node's child already, so adding it again moves it to the front, or to
  // the back with lowest.
  child->RemoveFromParent();
  child->m_Parent = this;
  m_Children.insert(lowest ? m_Children.begin() : m_Children.end(), child);
  OnChildrenChanged();
}

void Node::RemoveChild(const Ref<Node>& child) {
  if (child && child->m_Parent == this) child->RemoveFromParent();
}

void Node::RemoveFromParent() {
  if (!m_Parent) return;
  // Cleared first, so SuspectLost finds the node without a parent; the copy is still needed to
  // tell the old parent.
  Node* parent = std::exchange(m_Parent, nullptr);
  parent->m_Children.erase(std::ranges::find(parent->m_Children, this));
  SuspectLost();
  parent->OnChildrenChanged();
}

void Node::RemoveAllChild() {
  // The member is emptied before the loop, which walks the old list; OnChildrenChanged then comes
  // once for all of them.
  for (Node* child : std::exchange(m_Children, {})) {
    child->m_Parent = nullptr;
    child->SuspectLost();
  }
  OnChildrenChanged();
}

void Node::Bind2Top() {
  if (!m_Parent) return;
  auto& siblings = m_Parent->m_Children;
  const auto place = std::find(siblings.begin(), siblings.end(), this);
  // With B brought to the front, A B C D becomes A C D B: the others keep their order.
  std::rotate(place, place + 1, siblings.end());
  m_Parent->OnChildrenChanged();
}

void Node::SetAnchorPoint(double x, double y) {
  m_AnchorPoint = {x, y};
  // The box shifts about the origin but keeps its size, so the parent is not told.
  OnResized();
}

void Node::SetSize(double w, double h) {
  m_Size = {w, h};
  OnResized();
  if (m_Parent) m_Parent->OnChildrenChanged();
}

void Node::SetAlpha(double alpha) { m_Alpha = std::clamp(alpha, 0.0, 255.0); }

// A size of 100 x 40 with the anchor point (0.5, 1) gives the corner (-50, -40).
Rect Node::Box() const {
  return {-m_AnchorPoint.x * m_Size.w, -m_AnchorPoint.y * m_Size.h, m_Size.w, m_Size.h};
}

Affine Node::ToParent() const {
  if (m_Rotation == 0) return {m_Scale.x, 0, 0, m_Scale.y, m_Position.x, m_Position.y};
  const double angle = math::Radians(m_Rotation);
  const double sin = std::sin(angle), cos = std::cos(angle);
  // Scales first, then turns, then moves. At 90 degrees and scale 1, (1, 0) turns to (0, 1), which
  // is clockwise as y grows downward.
  return {cos * m_Scale.x, sin * m_Scale.x, -sin * m_Scale.y,
          cos * m_Scale.y, m_Position.x,    m_Position.y};
}

Affine Node::ToDevice() const { return m_Parent ? m_Parent->ToDevice() * ToParent() : ToParent(); }

// Undoes ToParent in reverse order: position, rotation, scale. With position (100, 50), scale 2
// and no rotation, (120, 60) becomes (10, 5).
Vec2 Node::FromParent(Vec2 p) const {
  p = p - m_Position;
  if (m_Rotation != 0) {
    const double angle = math::Radians(m_Rotation);
    const double sin = std::sin(angle), cos = std::cos(angle);
    p = {cos * p.x + sin * p.y, cos * p.y - sin * p.x};
  }
  return {p.x / m_Scale.x, p.y / m_Scale.y};
}

Vec2 Node::FromDevice(Vec2 p) const { return FromParent(m_Parent ? m_Parent->FromDevice(p) : p); }

Vec2 Node::ConvertToWorldSpace(double x, double y) const {
  const Rect box = Box();
  return ToDevice()({box.x + x, box.y + y});
}

bool Node::IsPositionInside(double x, double y) const { return Box().Contains(FromDevice({x, y})); }

bool Node::IsInTree() const {
  const Node* node = this;
  while (node->m_Parent) node = node->m_Parent;
  return node->m_IsRoot;
}

bool Node::IsShown() const {
  // The walk stops at the first hidden node, so the top is reached only if all below it are
  // visible.
  const Node* node = this;
  while (node->m_Visible && node->m_Parent) node = node->m_Parent;
  return node->m_Visible && node->m_IsRoot;
}

bool Node::IsIn(const Node& other) const {
  const Node* node = this;
  while (node && node != &other) node = node->m_Parent;
  return node != nullptr;
}

bool Node::IsKept() const {
  // One held ancestor is enough to keep the node, so the walk ends there or at the top.
  const Node* node = this;
  while (!node->IsHeld() && node->m_Parent) node = node->m_Parent;
  return node->IsHeld() || node->m_IsRoot;
}

bool Node::IsOpenAt(Vec2 p) const {
  const Node* window = Window();
  if (!window || window->Kind() == NodeKind::DrawNode) return true;
  // The point is in this node's space; a window other than the node itself is placed in that space
  // as a child would be.
  return window->Box().Contains(window == this ? p : window->FromParent(p));
}

void Node::RunAction(Action action, bool repeat) {
  if (m_Gui) m_Gui->Actions().Add(this, std::move(action), repeat);
}

void Node::StopActions() {
  ++m_ActionStops;
  // Makes HasActions false at once.
  m_RunningActions = 0;
}

void Node::Enable(std::initializer_list<UiEvent> events, bool on) {
  for (const UiEvent event : events) {
    m_Events = on ? m_Events | Bit(event) : m_Events & ~Bit(event);
  }
}

UiHandler Node::Handler(UiEvent event) const {
  const UiHandler* handler = FindHandler(event);
  return handler ? *handler : nullptr;
}

void Node::SetHandler(UiEvent event, UiHandler handler) {
  // The old handler goes first, which keeps one an event and lets an empty handler serve as
  // removal.
  std::erase_if(m_Handlers, [event](const auto& entry) { return entry.first == event; });
  if (handler) m_Handlers.emplace_back(event, std::move(handler));
}

const UiHandler* Node::FindHandler(UiEvent event) const {
  for (const auto& [name, handler] : m_Handlers) {
    if (name == event) return &handler;
  }
  return nullptr;
}

bool Node::RunHandler(UiEvent event, const Touch& touch) {
  const UiHandler* handler = FindHandler(event);
  if (!handler) return false;
  // Set only when the handler returns, so one that fails under Guard passes the event on.
  bool swallowed = false;
  m_Gui->GetApp().Guard([&] { swallowed = (*handler)(touch); });
  return swallowed;
}
