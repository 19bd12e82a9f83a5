#pragma once

#include <string>
#include <string_view>

#include "host/gui/node.h"
#include "host/gui/textLayout.h"

// A text with inline markup. It wraps at the node's width; the node's colour is the text's.
class Label : public Node {
 public:
  explicit Label(Gui* gui, NodeKind kind = NodeKind::Label);
  static Label& Null() { return FreshNull<Label>(); }

  void SetText(std::string_view text);
  std::string GetText() const { return std::string(m_Text); }
  Size TextSize() const { return Layout().size; }
  // Only so many letters of it, in their places; none = all.
  void ShowFirst(std::optional<std::size_t> letters);

  void SetFont(int slot) { m_Font = slot; }
  int GetFont() const { return m_Font; }
  void SetFontSize(double size) { m_Style.fontSize = size; }
  double GetFontSize() const { return m_Style.fontSize; }
  void SetSecondColor(std::uint32_t rgb) { m_SecondColor = rgb; }  // of the outline
  std::uint32_t GetSecondColor() const { return m_SecondColor; }
  void SetDrawType(int type) { m_Style.drawType = type; }  // 1, 2 = outlined
  void SetBold(bool on) { m_Style.bold = on; }
  void SetLineAlign(int code) { m_Style.align = static_cast<TextAlign>(code); }  // 4, 5, 6
  TextAlign GetLineAlign() const { return m_Style.align; }
  void SetWordSpace(double space) { m_Style.wordSpace = space; }
  void SetLineSpace(double space) { m_Style.lineSpace = space; }
  void CopyLook(const Label& other);

  // In the node's own space, made anew only after a change.
  const TextLayout& Layout() const;

 protected:
  TextStyle m_Style;
  bool m_IsMasked = false;
  mutable bool m_Stale = true;

 private:
  PoolString m_Text;
  std::optional<std::size_t> m_Letters;
  int m_Font = 0;
  std::uint32_t m_SecondColor = 0;
  mutable TextLayout m_Layout;
  mutable TextStyle m_LaidOutIn;
};

// A line of text that the player can change. While it has the focus it takes all keys.
class Edit : public Label {
 public:
  explicit Edit(Gui* gui);
  static Edit& Null() { return FreshNull<Edit>(); }

  void SetFocus(bool on = true);
  bool HasFocus() const;
  void SetMasked(bool on);  // shows a star for each character

  bool Receive(UiEvent event, const Touch& touch) override;
  void Type(std::string_view text);  // as if the player did
};
