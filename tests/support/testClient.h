#pragma once

#include <filesystem>

#include "base/client.h"
#include "support/testFolder.h"

// For a client with an empty package.
inline HostOptions QuietOptions(const TestFolder& folder) {
  std::filesystem::create_directories(folder / "package");
  return {.package = folder / "package", .writable = folder / "data", .quiet = true};
}
