#pragma once

#include <optional>

#include "host/hostObject.h"

// The object that calls through dead handles reach. It is made anew for each call, so that no call
// leaves anything behind for the next one to read.
template <class T>
T& FreshNull() {
  static std::optional<T> null;
  return null.emplace(nullptr);
}
