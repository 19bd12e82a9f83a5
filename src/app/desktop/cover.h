#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

#include "host/app.h"
#include "host/gui/geometry.h"

namespace desktop {

// Which places of the device are taken, on a grid of 64 x 64.
class Cover {
 public:
  explicit Cover(Size device) : m_Device(device) {}

  void Take(const Rect& place) {
    const auto [first, last, columns] = Find(place);
    for (std::size_t row = first; row < last; ++row) m_Rows[row] |= columns;
  }
  bool IsFree(const Rect& place) const {
    const auto [first, last, columns] = Find(place);
    return std::none_of(m_Rows.begin() + first, m_Rows.begin() + last,
                        [columns](std::uint64_t row) { return row & columns; });
  }

 private:
  struct Block {
    std::size_t first, last;  // rows
    std::uint64_t columns;
  };

  Block Find(const Rect& place) const {
    const auto cell = [](double at, double side) {
      return static_cast<std::size_t>(std::clamp(at / side, 0.0, 1.0) * 64);
    };
    const auto below = [](std::size_t column) {
      return column < 64 ? (1ull << column) - 1 : ~0ull;
    };
    const std::size_t left = cell(place.x, m_Device.w);
    const std::size_t right = cell(place.x + place.w, m_Device.w) + 1;
    return {cell(place.y, m_Device.h),
            std::min<std::size_t>(64, cell(place.y + place.h, m_Device.h) + 1),
            below(right) & ~below(left)};
  }

  Size m_Device;
  std::array<std::uint64_t, 64> m_Rows{};
};

}  // namespace desktop
