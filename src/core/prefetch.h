#pragma once

#include <cstddef>

// Tells the processor that an object is about to be used, so that its parts are not waited for one
// after the other. It changes nothing, and any address will do.
template <class T>
void Prefetch(const T* object, std::size_t bytes = sizeof(T)) {
  constexpr std::size_t kLine = 64;
  if (!object) return;
  for (std::size_t at = 0; at < bytes; at += kLine) {
    __builtin_prefetch(reinterpret_cast<const char*>(object) + at);
  }
}
