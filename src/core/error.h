#pragma once

#include <source_location>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

// The calls that led here. Taking it is cheap, the names are looked up when they are asked for.
class CallStack {
 public:
  CallStack();

  // Innermost first, without the `skip` innermost ones; empty where a name is not known.
  std::vector<std::string> Names(int skip = 0) const;

 private:
  static constexpr int kMaxFrames = 32;

  void* m_Frames[kMaxFrames];
  int m_Count;
};

// A type or function as it is written, from the name that the compiler has given it. Any other text
// stays.
std::string ReadableName(const char* name);

// A broken invariant. It ends the current call and reaches the error handler; play goes on.
class AssertError : public std::runtime_error {
 public:
  explicit AssertError(const std::string& text,
                       std::source_location where = std::source_location::current())
      : std::runtime_error(text), where(where) {}

  std::source_location where;
  CallStack calls;
};

[[noreturn]] void Fail(const std::string& text,
                       std::source_location where = std::source_location::current());

inline void Assert(bool holds, std::string_view text,
                   std::source_location where = std::source_location::current()) {
  if (!holds) [[unlikely]]
    Fail(std::string(text), where);
}
