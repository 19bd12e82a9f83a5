#pragma once

#include <cstdint>
#include <cstdlib>

#include "base/client.h"

// Seconds since then by the device's clock. One that has been set back is as far from it as one
// that has gone on.
inline std::int64_t WallSince(std::int64_t wall) { return std::abs(host().time.Wall() - wall); }
