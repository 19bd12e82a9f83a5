#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "host/gui/sprites.h"

class Label;
class List;

// Swallows each press, also while it is disabled, unless its OnLButtonDown passes it on.
// OnLButtonUp is its click: a finger that came down on it is lifted inside.
class Button : public Sprite {
 public:
  explicit Button(Gui* gui, NodeKind kind = NodeKind::Button);
  static Button& Null() { return FreshNull<Button>(); }

  // An empty path keeps the normal picture, in grey while disabled.
  void SetPictures(Name normal, Name pressed, Name disabled = {});
  void SetZoom(bool on) { m_Zoom = on; }  // while pressed
  void SetEnabled(bool on) { m_Enabled = on; }
  bool IsEnabled() const { return m_Enabled; }
  // Every press then ends in an OnLButtonUp, wherever the finger is; `cancelled` if taken by
  // others.
  void SetReleaseAnywhere(bool on) { m_ReleaseAnywhere = on; }
  bool IsPressed() const { return m_Pressed; }

  // The text on the button, in its middle; made when first asked for.
  Ref<Label> Caption();

  bool spring = false;  // recorded

  bool Receive(UiEvent event, const Touch& touch) override;
  void ForgetTouch() override;
  double DrawnScale() const override { return m_Pressed && m_Zoom ? 0.95 : 1; }
  Name ShownTexture() const override;
  bool IsDrawnGrey() const override;

 protected:
  virtual void OnClick() {}  // before the handlers
  virtual bool LooksPressed() const { return m_Pressed; }
  void OnResized() override;

 private:
  bool Lift(const Touch& touch);

  Name m_PressedPicture;
  Name m_DisabledPicture;
  Ref<Label> m_Caption;
  std::optional<int> m_Touch;  // that came down here while enabled
  bool m_Pressed = false;
  bool m_Enabled;
  bool m_Zoom = false;
  bool m_ReleaseAnywhere = false;
};

// Changes its state before the click's handler runs. Its pressed picture is the checked one.
class CheckButton : public Button {
 public:
  explicit CheckButton(Gui* gui) : Button(gui, NodeKind::CheckButton) {}
  static CheckButton& Null() { return FreshNull<CheckButton>(); }

  void SetCheck(bool on) { m_Checked = on; }  // calls nothing
  bool IsChecked() const { return m_Checked; }

 protected:
  void OnClick() override { m_Checked = !m_Checked; }
  bool LooksPressed() const override { return m_Checked; }

 private:
  bool m_Checked = false;
};

// A button with its choice as caption. A click opens the list of entries above everything else.
class ComboBox : public Button {
 public:
  explicit ComboBox(Gui* gui) : Button(gui, NodeKind::ComboBox) {}
  static ComboBox& Null() { return FreshNull<ComboBox>(); }
  ~ComboBox() override { Close(); }

  void AddItem(std::string text) { m_Items.push_back(std::move(text)); }
  void RemoveAllItems() { m_Items.clear(); }
  const std::vector<std::string>& Items() const { return m_Items; }
  void SetText(std::string_view text);  // calls nothing
  std::string GetText();

  void SetListPicture(std::string path) { m_ListPicture = std::move(path); }
  bool IsOpen() const { return m_Layer->GetParent().Alive(); }
  void Close() { m_Layer->RemoveFromParent(); }

 protected:
  void OnClick() override;

 private:
  std::vector<std::string> m_Items;
  std::string m_ListPicture;
  Ref<Node> m_Layer;  // covers the screen while the list is open
};
