/*
 * Shows one of two pictures on a touch node that also carries the content, and turns touches into
 * separate calls for press, release and click. ShowButtonNode has to run before content is added
 * or the size is set, since both use the nodes it makes.
 */
#include "screen/widget/customButton.h"

#include "screen/widget/resMgr.h"

std::unique_ptr<clsCustomButton> CreateButton(Name ButtonName, bool IsScale9) {
  auto button = std::make_unique<clsCustomButton>();
  button->OnCreate();
  button->ShowButtonNode(ButtonName, IsScale9);
  return button;
}

void clsCustomButton::ShowButtonNode(Name ButtonName, bool IsScale9) {
  const Value row = resMgr().GetRow("ButtonResConfig"_n, ButtonName);
  const Hold<Sprite> hit = resMgr().CreateSprite("全透明");
  const auto addPicture = [&](Name field) {
    const Hold<Sprite> picture = resMgr().CreateSpriteByPath(row[field].AsName(), IsScale9);
    hit->AddChild(picture);
    return picture;
  };
  m_Normal = addPicture("NormalImage"_n);
  m_Pressed = addPicture("SelectedImage"_n);
  m_Pressed->SetVisible(false);
  const Size normal = m_Normal->GetSize();
  const Size pressed = m_Pressed->GetSize();
  // Pictures of 100 by 50 and 110 by 55 give 1.1 both ways, so SetSize(200, 100) makes the pressed
  // one 220 by 110.
  m_Proportion = {pressed.w / normal.w, pressed.h / normal.h};

  hit->SetSize(normal.w, normal.h);
  hit->Enable({UiEvent::OnLButtonDown});
  hit->On(UiEvent::OnLButtonDown, IfAlive(this, [this](const Touch&) {
            SetPressed(true);
            if (m_OnDown) m_OnDown();
            return true;
          }));
  hit->On(UiEvent::OnLButtonUp, IfAlive(this, [this](const Touch& touch) {
            const bool isClick = !touch.cancelled && m_Hit->IsPositionInside(touch.x, touch.y);
            SetPressed(false);
            if (m_OnUp) m_OnUp();
            // The release handler has just run and may have destroyed the button, so that is asked
            // before the click is reported.
            if (isClick && m_OnUpValid && !IsDestroyed()) m_OnUpValid();
            return true;
          }));
  // The base version is named because the override adds to m_Hit, which is not set yet.
  clsComp2D::AddChild(hit);
  m_Hit = hit;
}

void clsCustomButton::SetPressed(bool on) {
  // Without this a repeated state would shift the content by another 2.
  if (on == m_IsPressed) return;
  m_IsPressed = on;
  m_Normal->SetVisible(!on);
  m_Pressed->SetVisible(on);
  constexpr double kSinks = 2;
  for (const Ref<Node>& node : m_ChildNodes) {
    const Vec2 place = node->GetPosition();
    node->SetPosition(place.x, place.y + (on ? kSinks : -kSinks));
  }
}

void clsCustomButton::AddChild(const Ref<Node>& Content, bool lowest) {
  m_Hit->AddChild(Content, lowest);
  m_ChildNodes.push_back(Content);
}

void clsCustomButton::SetSize(double x, double y) {
  m_Hit->SetSize(x, y);
  m_Normal->SetSize(x, y);
  m_Pressed->SetSize(x * m_Proportion.x, y * m_Proportion.y);
}
