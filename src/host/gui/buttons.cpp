/*
 * Turns touches into clicks, and builds the drop-down list of a combo box. A button remembers the
 * finger that came down on it, follows it while it moves and decides in Lift whether letting go
 * counts. Subclasses change their state in OnClick, which runs before the handlers. ComboBox uses
 * it to open a layer under the root, with a frame, a list and one button for each item.
 */
#include "host/gui/buttons.h"

#include <algorithm>
#include <utility>

#include "host/gui/gui.h"
#include "host/gui/label.h"
#include "host/gui/list.h"

Button::Button(Gui* gui, NodeKind kind) : Sprite(gui, kind), m_Enabled(gui != nullptr) {
  Enable({UiEvent::OnLButtonDown, UiEvent::OnLButtonUp, UiEvent::OnMouseMove});
}

void Button::SetPictures(Name normal, Name pressed, Name disabled) {
  SetTexture(normal);
  m_PressedPicture = pressed;
  m_DisabledPicture = disabled;
}

Name Button::ShownTexture() const {
  // The disabled picture wins over the pressed one.
  if (!m_Enabled && !m_DisabledPicture.Empty()) return m_DisabledPicture;
  return LooksPressed() && !m_PressedPicture.Empty() ? m_PressedPicture : GetTexture();
}

bool Button::IsDrawnGrey() const {
  return Sprite::IsDrawnGrey() || (!m_Enabled && m_DisabledPicture.Empty());
}

Ref<Label> Button::Caption() {
  if (!m_Caption && m_Gui) {
    const Hold<Label> caption = m_Gui->CreateLabel();
    caption->SetLineAlign(5);
    AddChild(caption);
    m_Caption = caption;
    // Places m_Caption, so it has to come after the assignment.
    OnResized();
  }
  return m_Caption;
}

void Button::OnResized() {
  const Rect box = Box();
  m_Caption->SetPosition(box.x + box.w / 2, box.y + box.h / 2);
}

bool Button::Receive(UiEvent event, const Touch& touch) {
  switch (event) {
    case UiEvent::OnLButtonDown:
      // The press is swallowed but its finger is not remembered, so lifting it does nothing here.
      if (!m_Enabled) return true;
      m_Touch = touch.id;
      m_Pressed = true;
      return !HasHandler(event) || RunHandler(event, touch);
    case UiEvent::OnMouseMove:
      // Sliding off ends the pressed look and sliding back restores it; other fingers have no say.
      if (m_Touch == touch.id) m_Pressed = IsPositionInside(touch.x, touch.y);
      return RunHandler(event, touch);
    case UiEvent::OnLButtonUp: return m_Touch == touch.id && Lift(touch);
    default: return RunHandler(event, touch);
  }
}

void Button::ForgetTouch() {
  m_Touch.reset();
  m_Pressed = false;
}

bool Button::Lift(const Touch& touch) {
  // Comes first, so that the handlers below already find the button released.
  ForgetTouch();
  const bool isClick =
      m_Enabled && !touch.cancelled && IsShown() && IsPositionInside(touch.x, touch.y);
  if (!isClick && !m_ReleaseAnywhere) return false;
  // With m_ReleaseAnywhere a cancelled touch gets this far: it makes no click and no sound, but
  // OnLButtonUp still runs.
  if (!touch.cancelled) {
    OnClick();
    RunHandler(UiEvent::OnClickSound, touch);
  }
  return !HasHandler(UiEvent::OnLButtonUp) || RunHandler(UiEvent::OnLButtonUp, touch);
}

void ComboBox::SetText(std::string_view text) { Caption()->SetText(text); }
std::string ComboBox::GetText() { return Caption()->GetText(); }

void ComboBox::OnClick() {
  const Ref<Node> root = m_Gui->GetRoot();
  if (IsOpen() || m_Items.empty() || !root) return Close();

  // The layer takes the touch that closes the list again.
  const Hold<Node> layer = m_Gui->CreatePanel();
  layer->SetSize(65535, 65535);
  layer->Enable({UiEvent::OnLButtonDown});
  layer->On(UiEvent::OnLButtonDown, [box = Ref<ComboBox>(this)] { box->Close(); });
  root->AddChild(layer);
  m_Layer = layer;

  const Size row = GetSize();
  constexpr double kHighest = 500;
  // Rows 40 high: 5 items give 200, 20 items would give 800 and are held to 500.
  const double height = std::min(kHighest, row.h * static_cast<double>(m_Items.size()));
  const Vec2 below = ConvertToWorldSpace(0, row.h);
  const Vec2 corner = layer->FromDevice(below);
  const double bottom = layer->FromDevice({0, m_Gui->GetApp().DeviceSize().h}).y;
  const Hold<Sprite> frame = m_Gui->CreateSprite(m_ListPicture, true);
  frame->SetAnchorPoint(0, 0);
  // Moves up if there is no room below: with the bottom at 1000 and a height of 500, a corner at
  // 600 becomes 500.
  frame->SetPosition(corner.x, std::min(corner.y, bottom - height));
  frame->SetSize(row.w, height);
  layer->AddChild(frame);

  const Hold<List> list = m_Gui->CreateList();
  list->SetAnchorPoint(0, 0);
  list->SetSize(row.w, height);
  frame->AddChild(list);
  for (const std::string& item : m_Items) {
    const Hold<Button> entry = m_Gui->CreateButton(GetTexture(), {}, true);
    entry->SetSize(row.w, row.h);
    entry->Caption()->CopyLook(*Caption());
    entry->Caption()->SetText(item);
    entry->On(UiEvent::OnLButtonUp, [box = Ref<ComboBox>(this), item] {
      // Set before OnChanged runs, so its handler reads the new choice.
      box->SetText(item);
      box->Close();
      box->RunHandler(UiEvent::OnChanged);
    });
    list->AddItem(entry);
  }
}
