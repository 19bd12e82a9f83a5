#include "core/error.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <cstdlib>
#include <memory>

AssertError::AssertError(const std::string& text, std::source_location where)
    : std::runtime_error(text), m_Where(where), m_FrameCount(backtrace(m_Frames, kMaxFrames)) {}

std::vector<std::string> AssertError::Frames() const {
  std::vector<std::string> frames;
  // The first two frames are this class and Fail.
  for (int i = 2; i < m_FrameCount; ++i) {
    Dl_info info{};
    if (!dladdr(m_Frames[i], &info) || !info.dli_sname) {
      frames.emplace_back();
      continue;
    }
    int status = 0;
    std::unique_ptr<char, void (*)(void*)> name(
        abi::__cxa_demangle(info.dli_sname, nullptr, nullptr, &status), std::free);
    frames.emplace_back(status == 0 ? name.get() : info.dli_sname);
  }
  return frames;
}

void Fail(const std::string& text, std::source_location where) { throw AssertError(text, where); }
