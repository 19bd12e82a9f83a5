/*
 * Stands in for four functions of the C library, so that tests can watch file changes or make them
 * fail. Each one that takes a path checks the bar first; then Next tells the watch and looks up
 * the real function. Watch and bar are globals, so one of each can be in force at a time.
 */
#include "launch/fileChanges.h"

#include <dlfcn.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <utility>

namespace {

std::function<void(const std::string& path)> g_Before;
std::string g_Barred;  // empty = nothing

bool IsBarred(const std::string& path) {
  const bool isBarred = !g_Barred.empty() && path.ends_with(g_Barred);
  // The caller sees a full disk. The watch isn't told, since nothing changes.
  if (isBarred) errno = ENOSPC;
  return isBarred;
}

// The C library's own function of this name, after the watch has been told.
template <class Function>
Function* Next(const char* name, const char* path) {
  // Taken out during the call, so that file changes made by the watch itself don't call it again.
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

FileChangeBar::FileChangeBar(const std::string& end) { g_Barred = end; }
FileChangeBar::~FileChangeBar() { g_Barred.clear(); }

// The C++ library finds these before those of the C library.
extern "C" {

int rename(const char* from, const char* to) noexcept {
  if (IsBarred(to)) return -1;
  return Next<int(const char*, const char*)>("rename", from)(from, to);
}
int remove(const char* path) noexcept {
  return IsBarred(path) ? -1 : Next<int(const char*)>("remove", path)(path);
}
int unlinkat(int folder, const char* path, int flags) noexcept {
  if (IsBarred(path)) return -1;
  return Next<int(int, const char*, int)>("unlinkat", path)(folder, path, flags);
}
int syncfs(int file) noexcept { return Next<int(int)>("syncfs", "")(file); }
}
