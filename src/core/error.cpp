#include "core/error.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <cstdlib>
#include <memory>

CallStack::CallStack() : m_Count(backtrace(m_Frames, kMaxFrames)) {}

std::vector<std::string> CallStack::Names(int skip) const {
  std::vector<std::string> names;
  for (int i = 1 + skip; i < m_Count; ++i) {  // the first is this class
    Dl_info info{};
    if (!dladdr(m_Frames[i], &info) || !info.dli_sname) {
      names.emplace_back();
      continue;
    }
    int status = 0;
    const std::unique_ptr<char, void (*)(void*)> plain(
        abi::__cxa_demangle(info.dli_sname, nullptr, nullptr, &status), std::free);
    names.emplace_back(status == 0 ? plain.get() : info.dli_sname);
  }
  return names;
}

void Fail(const std::string& text, std::source_location where) { throw AssertError(text, where); }
