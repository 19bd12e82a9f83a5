#pragma once

#include "base/client.h"
#include "base/clsCoreObj.h"
#include "base/keyedTimers.h"
#include "host/gui/node.h"

// Base of every widget and every screen: an object with one node of the widget tree, whose
// operations it lends to its callers.
//
// Its owner calls OnCreate, puts it on the screen with JoinIn, and ends it with Destroy(owner). The
// node may go earlier, with the tree it hangs in: ask GetUiParent() before use where that can be.
class clsComp2D : public clsCoreObj {
  GAME_CLASS(clsComp2D, clsCoreObj)

 public:
  ~clsComp2D() override;

  using clsCoreObj::OnCreate;
  // Adopts the node, or makes an empty panel.
  void OnCreate(const Ref<Node>& UiParent = {});
  void OnDestroy() override;

  // As a view that the view manager opens and closes. `params` come from whoever opens it.
  virtual void OnCreate(const Args& params);
  virtual void OnShow(const Args& /*params*/ = {}) {}
  virtual void OnHide() {}
  virtual void ReShow() {}                            // it is the top view again
  virtual void OnTabTouch(const Args& /*params*/) {}  // asked for while it is open already

  void JoinIn(const Ref<Node>& UiParent, bool lowest = false);
  void JoinIn(clsComp2D& parent, bool lowest = false);
  const Ref<Node>& GetUiParent() const { return m_UiParent; }

  void CreateTimer(const Value& Key, double Time, bool Loop, Closure<void()> Func);
  void RemoveTimer(const Value& Key) { m_AllTimer.Remove(Key); }
  bool HasTimer(const Value& Key) const { return m_AllTimer.Has(Key); }
  void ClearAllTimer() { m_AllTimer.ClearAll(); }

  // Runs at the very end of OnDestroy.
  void SetDestroyFunc(Closure<void()> func) { m_DestroyFunc = std::move(func); }

  // A transparent button over the whole design screen: it keeps touches from all that lies below.
  Ref<Node> CreateShade();

  // The node's own operations.
  Ref<Node> GetParent() const { return Ui().GetParent(); }
  virtual void AddChild(const Ref<Node>& child, bool lowest = false) {
    Ui().AddChild(child, lowest);
  }
  void AddChild(clsComp2D& child, bool lowest = false) { child.JoinIn(*this, lowest); }
  void RemoveChild(const Ref<Node>& child) { Ui().RemoveChild(child); }
  void RemoveFromParent();  // the widget keeps its node for the next parent
  void RemoveAllChild() { Ui().RemoveAllChild(); }
  void Bind2Top() { Ui().Bind2Top(); }
  Vec2 GetPosition() const { return Ui().GetPosition(); }
  void SetPosition(double x, double y) { Ui().SetPosition(x, y); }
  Vec2 GetAnchorPoint() const { return Ui().GetAnchorPoint(); }
  void SetAnchorPoint(double x, double y) { Ui().SetAnchorPoint(x, y); }
  double GetRotation() const { return Ui().GetRotation(); }
  void SetRotation(double degrees) { Ui().SetRotation(degrees); }
  virtual Size GetSize() const { return Ui().GetSize(); }
  virtual void SetSize(double w, double h) { Ui().SetSize(w, h); }
  Vec2 ConvertToWorldSpace(double x, double y) const { return Ui().ConvertToWorldSpace(x, y); }
  bool IsPositionInside(double x, double y) const { return Ui().IsPositionInside(x, y); }
  double GetScale() const { return Ui().GetScale(); }
  double GetScaleX() const { return Ui().GetScaleX(); }
  double GetScaleY() const { return Ui().GetScaleY(); }
  void SetScale(double scale) { Ui().SetScale(scale); }
  void SetScaleX(double scale) { Ui().SetScaleX(scale); }
  void SetScaleY(double scale) { Ui().SetScaleY(scale); }
  std::uint32_t GetColor() const { return Ui().GetColor(); }
  void SetColor(std::uint32_t rgb) { Ui().SetColor(rgb); }
  double GetAlpha() const { return Ui().GetAlpha(); }
  void SetAlpha(double alpha) { Ui().SetAlpha(alpha); }
  virtual void SetVisible(bool visible) { Ui().SetVisible(visible); }
  bool IsVisible() const { return Ui().IsVisible(); }
  void RunAction(Action action, bool repeat = false) { Ui().RunAction(std::move(action), repeat); }

 protected:
  bool IsDestroyed() const { return m_Life == Life::Destroyed; }

 private:
  // For the operation that calls it. Fails on a widget that was never created; a node that is gone
  // takes every call.
  Node& Ui(const char* operation = __builtin_FUNCTION()) const;

  Ref<Node> m_UiParent;
  Hold<Node> m_Unjoined;  // keeps the node while it has no parent
  KeyedTimers m_AllTimer;
  Closure<void()> m_DestroyFunc;
  enum class Life { New, Live, Destroyed } m_Life = Life::New;
};
