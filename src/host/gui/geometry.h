#pragma once

#include "core/vec.h"

struct Rect {
  double x = 0;
  double y = 0;
  double w = 0;
  double h = 0;

  bool Contains(Vec2 p) const { return p.x >= x && p.x < x + w && p.y >= y && p.y < y + h; }
  friend bool operator==(const Rect&, const Rect&) = default;
};

// From one space into another: x' = a x + c y + tx, y' = b x + d y + ty.
struct Affine {
  double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

  Vec2 operator()(Vec2 p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }

  // First `inner`, then `outer`.
  friend Affine operator*(const Affine& outer, const Affine& inner) {
    const Vec2 move = outer({inner.tx, inner.ty});
    return {outer.a * inner.a + outer.c * inner.b,
            outer.b * inner.a + outer.d * inner.b,
            outer.a * inner.c + outer.c * inner.d,
            outer.b * inner.c + outer.d * inner.d,
            move.x,
            move.y};
  }
};
