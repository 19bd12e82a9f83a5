/*
 * Flattens a node tree into a list, parents before children, handing transform, alpha and clip
 * down the recursion.
 */
#include "host/gui/drawList.h"

void DrawList::Add(const Node& node, const Affine& parentToDevice, double alpha, int clip) {
  alpha *= node.GetAlpha() / 255;
  if (!node.IsVisible() || alpha <= 0) return;
  Affine toDevice = parentToDevice * node.ToParent();
  if (const double scale = node.DrawnScale(); scale != 1) {
    toDevice = toDevice * Affine{scale, 0, 0, scale, 0, 0};
  }
  items.push_back({&node, toDevice, alpha, clip});

  // The node's own item already has the outer clip; the new one holds for its children only.
  if (const Node* window = node.Window()) {
    const Affine windowToDevice = window == &node ? toDevice : toDevice * window->ToParent();
    clips.push_back({window, window->Box(), windowToDevice, clip});
    clip = static_cast<int>(clips.size()) - 1;
  }
  for (const Node* child : node.ChildNodes()) Add(*child, toDevice, alpha, clip);
}
