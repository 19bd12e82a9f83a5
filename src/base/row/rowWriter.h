#pragma once

#include <concepts>
#include <string>
#include <string_view>
#include <type_traits>

#include "base/row/rowReader.h"

// Writes C++ types as literal text, of which a RowReader fills them again: numbers, texts, values,
// enums, pairs, the containers of the standard library, pointers, and any type with
// `void Write(RowWriter&) const`.

// The mirror of FIELDS.
#define WRITE_FIELDS(out, ...)                                             \
  do {                                                                     \
    static const auto kFieldKeys = RowReader::KeysOfMembers(#__VA_ARGS__); \
    (out).Fields(kFieldKeys.data(), __VA_ARGS__);                          \
  } while (false)

class RowWriter {
 public:
  std::string text;

  void Write(const Value& value);
  void Write(std::string_view value);
  void Write(Name value) { Write(value.Text()); }
  template <class T>
  void Write(const T& source);

  template <class Key, class T>
  void Field(const Key& key, const T& source) {
    text += '[';
    Write(key);
    text += "]=";
    Write(source);
    text += ',';
  }
  template <class... T>
  void Fields(const RowReader::MemberKeys* keys, const T&... sources) {
    text += '{';
    (Field(keys++->own, sources), ...);
    text += '}';
  }
};

template <class T>
void RowWriter::Write(const T& source) {
  if constexpr (requires { source.Write(*this); }) {
    source.Write(*this);
  } else if constexpr (std::is_pointer_v<T>) {
    Write(source ? KeyOf(*source) : Value());  // by which it is found again
  } else if constexpr (std::is_enum_v<T>) {
    Write(Value(static_cast<double>(source)));
  } else if constexpr (std::convertible_to<const T&, std::string_view>) {
    Write(std::string_view(source));
  } else if constexpr (std::constructible_from<Value, const T&>) {
    Write(Value(source));
  } else if constexpr (requires { source.first; }) {
    text += '{';
    Write(source.first);
    text += ',';
    Write(source.second);
    text += '}';
  } else {
    static_assert(
        requires { typename T::value_type; }, "write it as something else");
    text += '{';
    for (const auto& element : source) {
      if constexpr (requires { typename T::mapped_type; }) {
        Field(element.first, element.second);
      } else {
        Write(element);
        text += ',';
      }
    }
    text += '}';
  }
}
