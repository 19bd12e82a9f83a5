#pragma once

#include <cstddef>
#include <optional>
#include <string_view>

#include "core/value.h"

// A JSON text as a value; none if it is no valid JSON or nested too deeply. The elements of an
// array count from 0, and what is null is absent.
std::optional<Value> ReadJson(std::string_view text);
// The first line that breaks its rules, or 0.
std::ptrdiff_t BrokenLine(std::string_view json);
