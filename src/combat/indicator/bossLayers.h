#pragma once

#include <cmath>

// What a stack of bars in five colours shows. The last bar has the colour 0.
struct BossLayers {
  static constexpr int kColours = 5;
  static constexpr int kNone = -1;

  int count = 0;  // bars that are left
  int front = kNone;
  double fill = 0;     // of the front one, in percent
  int behind = kNone;  // it is full

  // From all that is left, in percent of one bar.
  static BossLayers Of(double percent) {
    if (percent <= 0) return {};
    const int count = static_cast<int>(std::ceil(percent / 100));
    return {count, (count - 1) % kColours, percent - (count - 1) * 100.0,
            count > 1 ? (count - 2) % kColours : kNone};
  }

  friend bool operator==(const BossLayers&, const BossLayers&) = default;
};
