#pragma once

#include <cstdint>
#include <initializer_list>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/closure.h"
#include "host/app.h"
#include "host/gui/actions.h"
#include "host/gui/geometry.h"
#include "host/nullObject.h"

class Gui;

enum class NodeKind : std::uint8_t {
  Panel,
  Sprite,
  NineSlice,
  Label,
  Edit,
  Button,
  CheckButton,
  ComboBox,
  ProgressBar,
  List,
  ClipNode,
  DrawNode,
  Flash,
};

enum class UiEvent : std::uint8_t {
  OnLButtonDown,
  OnLButtonUp,
  OnMouseMove,
  OnRButtonDown,
  OnRButtonUp,
  OnMouseWheel,
  OnKeyDown,
  OnKeyUp,
  OnClickSound,  // button: just before the OnLButtonUp of a click
  OnChanged,     // edit: the player changed the text; combo box: chose an entry
  OnFocusLost,   // edit
  OnShown,       // row of a list: lies in the window for the first time
  OnEnd,         // flash: a pass is over
};

// What a handler gets. Positions in device pixels.
struct Touch {
  int id = 0;
  double x = 0, y = 0;
  double prevX = 0, prevY = 0;
  bool cancelled = false;  // an up that somebody in front has taken
  double notches = 0;      // wheel, up = positive
  int key = 0;             // Windows virtual-key code
};

// Returns true to swallow, false to pass on to what lies below.
using UiHandler = Closure<bool(const Touch&)>;

// A node of the widget tree, by itself an empty panel.
//
// The origin of a node's space is its anchor point: there lie its children's positions, and there
// it turns and scales. Rotation, scale, alpha and visibility act on the whole subtree.
class Node : public HostObject {
 public:
  explicit Node(Gui* gui, NodeKind kind = NodeKind::Panel);  // made by Gui::Create...
  ~Node() override;
  static Node& Null() { return FreshNull<Node>(); }

  NodeKind Kind() const { return m_Kind; }
  // This node as a special kind, none if it is another.
  template <class T>
  Ref<T> As() {
    return dynamic_cast<T*>(this);
  }

  // Later children draw above earlier ones and get touches first. A child that has a parent leaves
  // it.
  void AddChild(const Ref<Node>& child, bool lowest = false);
  void RemoveChild(const Ref<Node>& child);
  void RemoveFromParent();
  void RemoveAllChild();
  void Bind2Top();  // to the front among its siblings
  Ref<Node> GetParent() const { return m_Parent; }
  std::vector<Ref<Node>> Children() const { return {m_Children.begin(), m_Children.end()}; }

  // Where the anchor point lies in the parent's space.
  void SetPosition(double x, double y) { m_Position = {x, y}; }
  Vec2 GetPosition() const { return m_Position; }
  // (0, 0) = top left, (0.5, 1) = middle of the lower edge.
  void SetAnchorPoint(double x, double y);
  Vec2 GetAnchorPoint() const { return m_AnchorPoint; }
  void SetSize(double w, double h);
  Size GetSize() const { return m_Size; }
  void SetRotation(double degrees) { m_Rotation = degrees; }  // clockwise
  double GetRotation() const { return m_Rotation; }
  void SetScale(double scale) { m_Scale = {scale, scale}; }
  void SetScale(double x, double y) { m_Scale = {x, y}; }
  void SetScaleX(double x) { m_Scale.x = x; }
  void SetScaleY(double y) { m_Scale.y = y; }
  double GetScale() const { return m_Scale.x; }
  double GetScaleX() const { return m_Scale.x; }
  double GetScaleY() const { return m_Scale.y; }

  void SetColor(std::uint32_t rgb) { m_Color = rgb; }
  std::uint32_t GetColor() const { return m_Color; }
  void SetAlpha(double alpha);  // 0 to 255
  double GetAlpha() const { return m_Alpha; }
  void SetVisible(bool on) { m_Visible = on; }
  bool IsVisible() const { return m_Visible; }  // its own flag, whatever its parents say

  // From a point counted from the node's top-left corner to device pixels.
  Vec2 ConvertToWorldSpace(double x, double y) const;
  bool IsPositionInside(double x, double y) const;  // device pixels

  // Several actions may run at once, also while the node is hidden. They die with it.
  void RunAction(Action action, bool repeat = false);
  void StopActions();
  bool HasActions() const { return m_RunningActions > 0; }

  // Which events the node takes part in. Buttons, edits and lists start enabled, all others not.
  void Enable(std::initializer_list<UiEvent> events, bool on = true);
  bool IsEnabledFor(UiEvent event) const { return m_Events & Bit(event); }
  // One handler an event. It may leave out the touch; one that returns nothing swallows.
  template <class Fn>
  void On(UiEvent event, Fn handler) {
    SetHandler(event, ToHandler(std::move(handler)));
  }
  UiHandler Handler(UiEvent event) const;  // empty if there is none
  void ClearHandlers() { m_Handlers.clear(); }

  // For the drawer and the touches.
  const PoolVector<Node*>& ChildNodes() const { return m_Children; }
  Rect Box() const;         // its rectangle in its own space
  Affine ToParent() const;  // from its own space
  Affine ToDevice() const;
  Vec2 FromParent(Vec2 p) const;  // into its own space
  Vec2 FromDevice(Vec2 p) const;
  bool IsInTree() const;               // of the GUI root
  bool IsShown() const;                // in it, and visible with all its parents
  bool IsIn(const Node& other) const;  // or is it
  // Still held or contained; a callback of anything else comes too late.
  bool IsKept() const;
  // A drawn-only scale, of a pressed button.
  virtual double DrawnScale() const { return 1; }
  // The node, in the space of this one or itself, inside which alone the children show.
  virtual const Node* Window() const { return nullptr; }
  bool IsOpenAt(Vec2 p) const;  // whether touches here reach the children
  // An event has reached the node: true to swallow.
  virtual bool Receive(UiEvent event, const Touch& touch) { return RunHandler(event, touch); }
  // A touch that came down on the node has ended while it was not in the tree.
  virtual void ForgetTouch() {}

 protected:
  bool IsContained() const override { return m_Parent || m_IsRoot; }
  void LetGo() override { m_Handlers.clear(); }

  bool HasHandler(UiEvent event) const { return FindHandler(event) != nullptr; }
  // False without a handler and when it fails.
  bool RunHandler(UiEvent event, const Touch& touch = {});

  virtual void OnResized() {}          // size or anchor point
  virtual void OnChildrenChanged() {}  // or the size of one

  Gui* const m_Gui;  // none for the null object

 private:
  friend class ActionRuns;
  friend class Gui;

  static std::uint32_t Bit(UiEvent event) { return 1u << static_cast<int>(event); }
  template <class Fn>
  static UiHandler ToHandler(Fn handler);
  void SetHandler(UiEvent event, UiHandler handler);
  const UiHandler* FindHandler(UiEvent event) const;

  Node* m_Parent = nullptr;
  PoolVector<Node*> m_Children;
  PoolVector<std::pair<UiEvent, UiHandler>> m_Handlers;
  Vec2 m_Position;
  Vec2 m_AnchorPoint{0.5, 0.5};
  Size m_Size;
  Vec2 m_Scale{1, 1};
  double m_Rotation = 0;
  double m_Alpha = 255;
  std::uint32_t m_Color = 0xFFFFFF;
  std::uint32_t m_Events = 0;
  unsigned m_RunningActions = 0;
  unsigned m_ActionStops = 0;
  NodeKind m_Kind;
  bool m_Visible = true;
  bool m_IsRoot = false;
};

template <class Fn>
UiHandler Node::ToHandler(Fn handler) {
  if constexpr (std::is_constructible_v<UiHandler, Fn>) {
    return handler;
  } else if constexpr (std::is_invocable_v<Fn&, const Touch&>) {
    return [handler = std::move(handler)](const Touch& touch) mutable {
      handler(touch);
      return true;
    };
  } else if constexpr (std::is_invocable_r_v<bool, Fn&>) {
    return [handler = std::move(handler)](const Touch&) mutable { return handler(); };
  } else {
    return [handler = std::move(handler)](const Touch&) mutable {
      handler();
      return true;
    };
  }
}
