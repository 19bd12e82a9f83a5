#pragma once

#include <functional>
#include <string>

// Runs before each rename and each removal of a file that this program makes, while it lives, and
// with an empty path whenever it has all changes written to the disk.
class FileChangeWatch {
 public:
  explicit FileChangeWatch(std::function<void(const std::string& path)> before);
  ~FileChangeWatch();
};

// Renames to and removals of paths with this end fail, while it lives.
class FileChangeBar {
 public:
  explicit FileChangeBar(const std::string& end);
  ~FileChangeBar();
};
