#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// Which of 64 things may lie near a place. The ground is cut into strips along each axis, and each
// strip has a bit for each thing that reaches into it. Far strips share their bits, so any place
// will do.
class Strips {
 public:
  static constexpr std::size_t kThings = 64;

  // The strips that a square covers.
  struct Area {
    struct Span {
      std::uint8_t first = 0, count = 0;
      friend bool operator==(Span, Span) = default;
    };
    Span x, z;
    friend bool operator==(Area, Area) = default;
  };
  static Area Around(double x, double z, double half) { return {SpanOf(x, half), SpanOf(z, half)}; }

  // Enters a thing in an area, or takes it out of the one in which it was entered.
  void Toggle(std::size_t thing, Area area) {
    const auto toggle = [thing](std::uint64_t& bits) { bits ^= std::uint64_t{1} << thing; };
    ForSpan(m_X, area.x, toggle);
    ForSpan(m_Z, area.z, toggle);
  }

  std::uint64_t In(Area area) const {
    std::uint64_t inX = 0, inZ = 0;
    ForSpan(m_X, area.x, [&](std::uint64_t bits) { inX |= bits; });
    ForSpan(m_Z, area.z, [&](std::uint64_t bits) { inZ |= bits; });
    return inX & inZ;
  }

 private:
  static constexpr int kStrips = 64;
  static constexpr double kWidth = 128;  // world units

  static Area::Span SpanOf(double middle, double half) {
    constexpr double kFar = 1e9;
    const double from = (middle - half + kFar) / kWidth, to = (middle + half + kFar) / kWidth;
    if (!(from > 0 && from < kFar && to >= from && to - from < kStrips - 1)) return {0, kStrips};
    const int first = static_cast<int>(from), last = static_cast<int>(to);
    return {static_cast<std::uint8_t>(first % kStrips),
            static_cast<std::uint8_t>(last - first + 1)};
  }
  template <class Axis, class Step>
  static void ForSpan(Axis& axis, Area::Span span, Step step) {
    for (unsigned i = 0; i < span.count; ++i) step(axis[(span.first + i) % kStrips]);
  }

  std::array<std::uint64_t, kStrips> m_X{}, m_Z{};
};
