/*
 * Keeps a text with its look and lays it out when someone asks for the layout. Setters only store
 * values; Layout compares them with those of the last time and works anew if they differ. Edit
 * adds focus, typing and deleting on top, and runs OnChanged after a change by the player.
 */
#include "host/gui/label.h"

#include "core/text.h"
#include "host/gui/gui.h"

namespace {

constexpr int kBackspace = 8;
constexpr int kReturn = 13;

}  // namespace

Label::Label(Gui* gui, NodeKind kind) : Node(gui, kind) {}

void Label::SetText(std::string_view text) {
  constexpr std::size_t kMostBytes = 16384;  // more than any screen shows; laying out costs by it
  text = text.substr(0, kMostBytes);
  if (text == m_Text) return;
  m_Text = text;
  m_Stale = true;
}

void Label::ShowFirst(std::optional<std::size_t> letters) {
  m_Letters = letters;
  m_Stale = true;
}

void Label::CopyLook(const Label& other) {
  m_Style = other.m_Style;
  m_Font = other.m_Font;
  m_SecondColor = other.m_SecondColor;
  SetColor(other.GetColor());
}

const TextLayout& Label::Layout() const {
  if (!m_Gui) return m_Layout;
  TextStyle style = m_Style;
  style.color = GetColor();
  style.box = GetSize();
  style.anchor = GetAnchorPoint();
  // Size, colour and anchor are caught by comparing styles. Text, mask and letter limit are not
  // part of the style and need m_Stale.
  if (m_Stale || !(style == m_LaidOutIn)) {
    const PoolString stars(m_IsMasked ? text::len_utf8(m_Text) : 0, '*');
    LayOutText(m_IsMasked ? stars : m_Text, style, m_Gui->fonts, m_Layout);
    // Cut after laying out, so lines break as in the full text.
    if (m_Letters && *m_Letters < m_Layout.glyphs.size()) m_Layout.glyphs.resize(*m_Letters);
    m_LaidOutIn = style;
    m_Stale = false;
  }
  return m_Layout;
}

Edit::Edit(Gui* gui) : Label(gui, NodeKind::Edit) {
  m_Style.markup = false;
  m_Style.oneLine = true;
  Enable({UiEvent::OnLButtonDown, UiEvent::OnLButtonUp, UiEvent::OnMouseMove, UiEvent::OnKeyDown,
          UiEvent::OnKeyUp});
}

void Edit::SetFocus(bool on) {
  if (m_Gui && on != HasFocus()) m_Gui->SetKeyFocus(on ? this : nullptr);
}

bool Edit::HasFocus() const { return m_Gui && m_Gui->GetKeyFocus() == this; }

void Edit::SetMasked(bool on) {
  m_IsMasked = on;
  m_Stale = true;
}

bool Edit::Receive(UiEvent event, const Touch& touch) {
  // Before the handler, which may take it back for the next line.
  if (event == UiEvent::OnKeyDown && touch.key == kReturn) SetFocus(false);
  const bool swallowed = RunHandler(event, touch);
  if (event == UiEvent::OnLButtonDown) SetFocus();
  if (event == UiEvent::OnKeyDown && touch.key == kBackspace && !GetText().empty()) {
    // Drops one character, not one byte: of three, the first two stay.
    SetText(text::utf8sub(GetText(), 1, text::len_utf8(GetText()) - 1));
    RunHandler(UiEvent::OnChanged);
  }
  return swallowed || event == UiEvent::OnLButtonDown;
}

void Edit::Type(std::string_view text) {
  std::string typed;
  for (const char c : text) {
    // Without the cast, bytes of UTF-8 characters above 127 would be negative where char is
    // signed, and get lost.
    if (static_cast<unsigned char>(c) >= ' ') typed += c;  // one line, no control characters
  }
  if (typed.empty()) return;
  SetText(GetText() + typed);
  RunHandler(UiEvent::OnChanged);
}
