/*
 * Measures the text at a fixed width, then resizes the board and shifts board and hint by half the
 * growth.
 */
#include "screen/widget/bubble.h"

#include <algorithm>

#include "host/gui/label.h"
#include "screen/widget/compBaseUI.h"

void FitBubble(const clsCompBaseUI& view) {
  constexpr double kBoard = 93, kLine = 24;
  Label& text = view.Comp<Label>("MsgLab"_n);
  text.SetSize(280, 0);
  // A text up to 24 high keeps the board at 93; one 72 high makes it 141.
  const double height = text.TextSize().h, board = std::max(kBoard, kBoard + height - kLine);
  text.SetSize(280, height);
  text.SetPosition(0, -12);
  const auto move = [](const Ref<Node>& node, double y) {
    // Relative to where the node stands, so the shifts count on the layout's original places.
    node->SetPosition(node->GetPosition().x, node->GetPosition().y + y);
  };
  if (const Ref<Node> image = view.GetCompsByName("ImageBoard"_n)) {
    image->SetSize(311, board);
    move(image, (kBoard - board) / 2);
  }
  move(view.GetCompsByName("Lab2"_n), (height - kLine) / 2);
}
