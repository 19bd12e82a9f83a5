#pragma once

#include <functional>
#include <string>

#include "core/error.h"

// The text that a call fails with, or an empty one.
inline std::string ErrorOf(const std::function<void()>& call) {
  try {
    call();
  } catch (const AssertError& error) {
    return error.what();
  }
  return "";
}
