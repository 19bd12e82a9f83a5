/*
 * Raises broken invariants as exceptions and turns recorded return addresses into readable names.
 * A CallStack stores bare addresses; Names looks each up with dladdr and passes the symbol found
 * through ReadableName.
 */
#include "core/error.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <algorithm>
#include <cstdlib>
#include <memory>

// From the caller on. How many frames lie before it depends on the build: a sanitizer adds its own.
[[gnu::noinline]] CallStack::CallStack() {
  void** const end = m_Frames + backtrace(m_Frames, kMaxFrames);
  void** const caller = std::find(m_Frames, end, __builtin_return_address(0));
  // If the return address is not among the recorded frames, `caller` equals `end`: nothing is
  // shifted and the count is 0.
  m_Count = static_cast<int>(std::shift_left(m_Frames, end, caller - m_Frames) - m_Frames);
}

std::vector<std::string> CallStack::Names(int skip) const {
  std::vector<std::string> names;
  for (int i = skip; i < m_Count; ++i) {
    Dl_info info{};
    if (!dladdr(m_Frames[i], &info) || !info.dli_sname) {
      names.emplace_back();
      continue;
    }
    names.push_back(ReadableName(info.dli_sname));
  }
  return names;
}

std::string ReadableName(const char* name) {
  const std::unique_ptr<char, void (*)(void*)> plain(
      abi::__cxa_demangle(name, nullptr, nullptr, nullptr), std::free);
  return plain ? plain.get() : name;
}

void Fail(const std::string& text, std::source_location where) { throw AssertError(text, where); }
