#pragma once

#include <functional>
#include <string>

// Runs before each rename and each removal of a file that this program makes, while it lives.
class FileChangeWatch {
 public:
  explicit FileChangeWatch(std::function<void(const std::string& path)> before);
  ~FileChangeWatch();
};
