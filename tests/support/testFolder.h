#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

#define SOURCE_DIR "."  // where main begins, so that tests read the same in every checkout

// A folder of its own for one test, gone with it.
class TestFolder {
 public:
  explicit TestFolder(
      const std::filesystem::path& parent = std::filesystem::temp_directory_path()) {
    std::string pattern = (parent / "clientXXXXXX").string();
    m_Path = mkdtemp(pattern.data());
  }
  ~TestFolder() { std::filesystem::remove_all(m_Path); }
  TestFolder(const TestFolder&) = delete;
  TestFolder& operator=(const TestFolder&) = delete;

  const std::string& Path() const { return m_Path; }
  std::string operator/(const std::string& name) const { return m_Path + "/" + name; }

 private:
  std::string m_Path;
};
