#pragma once

#include <memory>
#include <vector>

#include "core/closure.h"
#include "host/gui/sprites.h"
#include "screen/widget/comp2D.h"

// A button whose content sinks with it, and that tells press and release apart from the click.
class clsCustomButton : public clsComp2D {
  GAME_CLASS(clsCustomButton, clsComp2D)

 public:
  // Takes the pictures of a button of the resource table.
  void ShowButtonNode(Name ButtonName, bool IsScale9 = false);

  using clsComp2D::AddChild;
  void AddChild(const Ref<Node>& Content, bool lowest = false) override;
  void SetSize(double x, double y) override;
  Size GetSize() const override { return m_Hit->GetSize(); }

  void SetButtonDownEvent(Closure<void()> CallBack) { m_OnDown = std::move(CallBack); }
  void SetButtonUpEvent(Closure<void()> CallBack) { m_OnUp = std::move(CallBack); }
  // The finger is lifted on the button.
  void SetButtonUpValidEvent(Closure<void()> CallBack) { m_OnUpValid = std::move(CallBack); }

 private:
  void SetPressed(bool on);

  Ref<Sprite> m_Hit;  // holds the pictures and the content
  Ref<Sprite> m_Normal;
  Ref<Sprite> m_Pressed;
  std::vector<Ref<Node>> m_ChildNodes;
  Vec2 m_Proportion{1, 1};  // size of the pressed picture against the normal one
  bool m_IsPressed = false;
  Closure<void()> m_OnDown, m_OnUp, m_OnUpValid;
};

std::unique_ptr<clsCustomButton> CreateButton(Name ButtonName, bool IsScale9 = false);
