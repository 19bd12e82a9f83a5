/*
 * Shows a message in a bubble whose size is measured from the text, and measures again on Update.
 */
#include "screen/widget/compChatItem.h"

#include <algorithm>

#include "host/gui/label.h"

void clsCompChatItem::OnCreate(const Value& Oci) {
  clsCoreObj::OnCreate(Oci);
  clsCompBaseUI::OnCreate(GetBottom() ? "commonChatItem2" : "commonChatItem1");
  Update();
}

void clsCompChatItem::Update() {
  constexpr double kLeast = 64;
  constexpr double kFull = 300;       // width with a text that wraps
  constexpr double kLineHeight = 24;  // at most
  Label& label = Comp<Label>("LabMsg");
  label.SetText(PoolString("#l4").append(m_Msg.Text()));
  const Size text = label.TextSize();
  const bool wraps = text.h > kLineHeight;
  // A line of 100 by 20 gives 136 by 64: the width gains 36, while 20 + 24 stays below the least
  // height.
  m_Size = {wraps ? kFull : std::max(kLeast, text.w + 36), std::max(kLeast, text.h + 24)};

  if (GetBottom()) {
    label.SetPosition(0, wraps ? -7 : 5);
    if (wraps) return;
    label.SetLineAlign(5);
    label.SetText(m_Msg.Text());  // no longer to the left
    return;
  }
  // For that width of 136 the label moves to (300 - 136) / 2 + 8 = 90.
  label.SetPosition((kFull - m_Size.w) / 2 + 8, 0);
  Node& board = Comp("ImageBoard");
  board.SetSize(m_Size.w, m_Size.h);
  board.SetPosition(m_Size.w / 2, m_Size.h / 2);
}
