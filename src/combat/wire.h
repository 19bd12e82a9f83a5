#pragma once

#include <algorithm>

#include "core/table.h"
#include "core/vec.h"
#include "link/wire.h"

namespace wire {

// Energy and cooldowns.
constexpr double Tenths(double value) { return value * 10; }
constexpr double FromTenths(double sent) { return sent / 10; }

// What a peer tells may be any number. These keep it where sums and products stay finite.
constexpr double Bounded(double sent) { return std::clamp(sent, -1e12, 1e12); }
constexpr double Length(double sent) { return FromMilli(Bounded(sent)); }
constexpr Vec3 Point(double x, double y, double z) { return {Length(x), Length(y), Length(z)}; }
constexpr int Span(int sent) { return std::clamp(sent, 0, 1'000'000); }  // frames or ms
inline Vec3 PlainPoint(const Value& sent) {  // a record of x, y and z, not scaled
  return {Bounded(sent["x"_n].Number()), Bounded(sent["y"_n].Number()),
          Bounded(sent["z"_n].Number())};
}

}  // namespace wire
