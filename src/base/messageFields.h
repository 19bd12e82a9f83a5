#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/value.h"

// "Uid Names:string(20)[100]" -> {{"Uid", "number"}, {"Names", "string", 100, Length = 20}}
Table ParseFields(const Value& row);

// A message's fields as the parameters of a function, or as the variables that keep them: numbers,
// bool, std::string, Table, a container of these for a list, or Value for any field. A struct that
// can be made of a Value takes a record.
namespace fields {

template <class T>
concept List = requires(T list) {
  typename T::value_type;
  list.insert(list.end(), std::declval<typename T::value_type>());
}
&&!std::is_same_v<T, std::string>;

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
    constexpr int kMost = 1'000'000'000;  // so that two can be added
    return std::clamp(field.Int(), -kMost, kMost);
  } else if constexpr (std::is_same_v<T, double>) {
    return field.Number();
  } else if constexpr (std::is_same_v<T, std::string>) {
    return std::string(field.Text());
  } else if constexpr (std::is_same_v<T, Table>) {
    return field.IsTable() ? field.AsTable() : Table();
  } else if constexpr (List<T>) {
    T list;
    for (const auto& [place, item] : field) {
      list.insert(list.end(), As<typename T::value_type>(item));
    }
    return list;
  } else {
    return T(field);
  }
}

// For a field that is not kept, std::ignore stands in its place.
template <class T>
void Keep(T& variable, const Value& field) {
  if constexpr (!std::is_same_v<T, const std::remove_cvref_t<decltype(std::ignore)>>) {
    variable = As<T>(field);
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

// Those of a function or a lambda.
template <class Function>
struct Parameters : Parameters<decltype(&Function::operator())> {};
template <class... Fields>
struct Parameters<void (*)(Fields...)> {
  template <class Function>
  static void Call(Function function, const Args& values) {
    fields::Call<Fields...>(function, values);
  }
  static std::vector<Takes> Taken() { return TakenBy<Fields...>(); }
};
template <class Lambda, class... Fields>
struct Parameters<void (Lambda::*)(Fields...) const> : Parameters<void (*)(Fields...)> {};

}  // namespace fields
