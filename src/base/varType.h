#pragma once

#include <string>
#include <string_view>
#include <type_traits>

#include "core/table.h"

// How the typed accessors of a variable read and write its value.
template <class T>
struct VarType {
  static_assert(std::is_arithmetic_v<T> || std::is_enum_v<T>);
  using In = T;
  static T Read(const Value& value) {
    if constexpr (std::is_floating_point_v<T>) {
      return static_cast<T>(value.Number());
    } else {
      return static_cast<T>(value.Int());
    }
  }
  static Value Write(T value) {
    if constexpr (std::is_enum_v<T>) {
      return static_cast<int>(value);
    } else {
      return value;
    }
  }
};

template <>
struct VarType<bool> {
  using In = bool;
  static bool Read(const Value& value) { return static_cast<bool>(value); }
  static Value Write(bool value) { return value; }
};

template <>
struct VarType<std::string_view> {
  using In = std::string_view;
  // A copy, since a view would not outlive the next set. What is read each frame is a Name.
  static std::string Read(const Value& value) { return std::string(value.Text()); }
  static Value Write(std::string_view value) { return value; }
};

template <>
struct VarType<Name> {
  using In = Name;
  static Name Read(const Value& value) { return value.AsName(); }
  static Value Write(Name value) { return value; }
};

template <>
struct VarType<Table> {
  using In = const Table&;
  static Table Read(const Value& value) { return value.AsTable(); }
  static Value Write(const Table& value) { return value; }
};

template <>
struct VarType<Value> {
  using In = const Value&;
  static const Value& Read(const Value& value) { return value; }
  static const Value& Write(const Value& value) { return value; }
};

template <class T>
struct VarType<Ref<T>> {
  using In = const Ref<T>&;
  static Ref<T> Read(const Value& value) { return value.Object<T>(); }
  static Value Write(const Ref<T>& value) { return value; }
};

template <class T>
using VarOut = decltype(VarType<T>::Read(Value::None()));

template <class T>
constexpr bool kIsNumberVar = (std::is_arithmetic_v<T> ||
                               std::is_enum_v<T>)&&!std::is_same_v<T, bool>;
