#pragma once

#include <source_location>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

// A broken invariant. It ends the current call and reaches the error handler; play goes on.
class AssertError : public std::runtime_error {
 public:
  explicit AssertError(const std::string& text,
                       std::source_location where = std::source_location::current());

  const std::source_location& Where() const { return m_Where; }
  // The calls that led here, innermost first, one text each.
  std::vector<std::string> Frames() const;

 private:
  static constexpr int kMaxFrames = 32;

  std::source_location m_Where;
  void* m_Frames[kMaxFrames];
  int m_FrameCount;
};

[[noreturn]] void Fail(const std::string& text,
                       std::source_location where = std::source_location::current());

inline void Assert(bool holds, std::string_view text,
                   std::source_location where = std::source_location::current()) {
  if (!holds) [[unlikely]] Fail(std::string(text), where);
}
