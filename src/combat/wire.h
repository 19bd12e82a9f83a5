#pragma once

#include "link/wire.h"

namespace wire {

// Energy and cooldowns.
constexpr double Tenths(double value) { return value * 10; }
constexpr double FromTenths(double sent) { return sent / 10; }

}  // namespace wire
