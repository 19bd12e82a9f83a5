#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace desktop {

template <class Enum>
inline constexpr std::string_view kNamesOf;

// An enum whose values stand in tables by their own names, in lower case, so that none can be taken
// for another: "forearm" is Bone::Forearm after
//
//   ENUM_OF_WORDS(Bone, Arm, Forearm);
#define ENUM_OF_WORDS(Enum, ...)   \
  enum class Enum { __VA_ARGS__ }; \
  template <>                      \
  inline constexpr std::string_view kNamesOf<Enum> = #__VA_ARGS__

std::vector<std::string> ReadWords(std::string_view names);

template <class Enum>
const std::vector<std::string>& WordsOf() {
  static const std::vector<std::string> words = ReadWords(kNamesOf<Enum>);
  return words;
}

}  // namespace desktop
