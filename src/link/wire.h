#pragma once

#include <numbers>

// How messages scale their numbers.
namespace wire {

// Positions, speeds and seconds.
constexpr double Milli(double value) { return value * 1000; }
constexpr double FromMilli(double sent) { return sent / 1000; }

// The server counts where a fighter looks, half a turn from the yaw of its model.
constexpr double Facing(double yaw) { return Milli(yaw - std::numbers::pi); }
constexpr double FromFacing(double sent) { return FromMilli(sent) + std::numbers::pi; }

}  // namespace wire
