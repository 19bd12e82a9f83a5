#pragma once

#include <optional>
#include <string>

// The version of the engine and that of the resources. Each stands in a record of its own, a file
// that holds one whole number.
struct Versions {
  // Where the records stand: the prefix of their names.
  static constexpr const char* kPackage = "";
  static constexpr const char* kInstalled = "l_";
  static constexpr const char* kRemote = "r_";

  std::optional<int> engine;
  std::optional<int> res;

  static Versions Read(const std::string& prefix);
  // The resource record comes last, when the other one is safe: without it that does not count.
  // False if they could not be written.
  bool Write(const std::string& prefix) const;

  std::string Text() const;  // "1.ENGINE.RES"
  // Whether one of them is older than that of the others.
  bool IsBehind(const Versions& others) const;
};
