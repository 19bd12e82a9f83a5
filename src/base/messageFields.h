#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/value.h"

// A message's fields as the parameters of a function, and the variables that keep them: numbers,
// bool, std::string, Table, or Value for any field.
namespace fields {

enum class Takes { Number, Text, Any };

template <class T>
constexpr Takes kTakes = std::is_arithmetic_v<T>          ? Takes::Number
                         : std::is_same_v<T, std::string> ? Takes::Text
                                                          : Takes::Any;

template <class T>
T As(const Value& field) {
  if constexpr (std::is_same_v<T, bool>) {
    return field.IsBool() ? static_cast<bool>(field) : field.Number() != 0;
  } else if constexpr (std::is_same_v<T, std::uint32_t>) {
    return static_cast<T>(std::clamp<double>(field.Number(), 0, UINT32_MAX));
  } else if constexpr (std::is_same_v<T, int>) {
    return field.Int();
  } else if constexpr (std::is_same_v<T, double>) {
    return field.Number();
  } else if constexpr (std::is_same_v<T, std::string>) {
    return std::string(field.Text());
  } else if constexpr (std::is_same_v<T, Table>) {
    return field.IsTable() ? field.AsTable() : Table();
  } else {
    return field;
  }
}

// The table check holds these against the message's row.
template <class... Fields>
std::vector<Takes> TakenBy() {
  return {kTakes<std::remove_cvref_t<Fields>>...};
}

// Calls a function with the first arguments, if any, and a parameter for each field.
template <class... Fields, class Function, class... First>
void Call(Function function, const Args& values, First&... first) {
  [&]<std::size_t... i>(std::index_sequence<i...>) {
    function(first..., As<std::remove_cvref_t<Fields>>(values[i])...);
  }
  (std::index_sequence_for<Fields...>());
}

}  // namespace fields
