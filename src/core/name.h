#pragma once

#include <algorithm>
#include <cstddef>
#include <functional>
#include <string>
#include <string_view>

#include "core/textData.h"

// An interned text in one machine word. Events, variables, states, clips and sockets are compared
// as names: by address, never by characters. Making one from characters is a look-up, so code
// that runs each frame writes "name"_n.
class Name {
 public:
  constexpr Name() : m_Text(&TextData::empty) {}
  Name(std::string_view text) : m_Text(TextData::Intern(text)) {}
  Name(const char* text) : Name(std::string_view(text)) {}
  Name(const std::string& text) : Name(std::string_view(text)) {}
  explicit Name(const TextData* interned) : m_Text(interned) {}

  std::string_view Text() const { return m_Text->View(); }
  std::string Str() const { return std::string(Text()); }
  bool Empty() const { return m_Text->size == 0; }
  std::uint32_t Hash() const { return m_Text->hash; }
  const TextData* Data() const { return m_Text; }

  friend bool operator==(Name a, Name b) { return a.m_Text == b.m_Text; }

 private:
  const TextData* m_Text;
};

template <>
struct std::hash<Name> {
  std::size_t operator()(Name name) const { return name.Hash(); }
};

template <std::size_t N>
struct NameLiteral {
  char chars[N];
  consteval NameLiteral(const char (&text)[N]) { std::copy_n(text, N, chars); }
};

// A name that is looked up once, however often the line runs.
template <NameLiteral text>
Name operator""_n() {
  static const Name name(std::string_view(text.chars, sizeof(text.chars) - 1));
  return name;
}
