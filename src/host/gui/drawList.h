#pragma once

#include <vector>

#include "host/gui/node.h"

// The visible nodes in drawing order, ready for any drawer.
struct DrawList {
  static constexpr int kNoClip = -1;

  // Only what lies inside is seen: inside the triangles of a drawing node, else inside `box`.
  struct Clip {
    const Node* stencil;
    Rect box;  // in its space
    Affine toDevice;
    int outer;  // the clip that holds as well, or kNoClip
  };
  struct Item {
    const Node* node;
    Affine toDevice;  // from the node's own space
    double alpha;     // 0 to 1, parents included
    int clip;         // in `clips`, or kNoClip
  };

  std::vector<Item> items;
  std::vector<Clip> clips;

  void Clear() {
    items.clear();
    clips.clear();
  }
  // The node with all that hangs on it.
  void Add(const Node& node, const Affine& parentToDevice, double alpha = 1, int clip = kNoClip);
};
