#include "launch/fileChanges.h"

#include <dlfcn.h>

#include <cstdio>
#include <utility>

namespace {

std::function<void(const std::string& path)> g_Before;

// The C library's own function of this name, after the watch has been told.
template <class Function>
Function* Next(const char* name, const char* path) {
  if (const auto before = std::exchange(g_Before, nullptr)) {
    before(path);
    g_Before = before;
  }
  return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

}  // namespace

FileChangeWatch::FileChangeWatch(std::function<void(const std::string& path)> before) {
  g_Before = std::move(before);
}
FileChangeWatch::~FileChangeWatch() { g_Before = nullptr; }

// The C++ library finds these before those of the C library.
extern "C" {

int rename(const char* from, const char* to) noexcept {
  return Next<int(const char*, const char*)>("rename", from)(from, to);
}
int remove(const char* path) noexcept { return Next<int(const char*)>("remove", path)(path); }
int unlinkat(int folder, const char* path, int flags) noexcept {
  return Next<int(int, const char*, int)>("unlinkat", path)(folder, path, flags);
}
}
