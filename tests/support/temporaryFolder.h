#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

// An empty folder for one test. It goes with everything in it.
class TemporaryFolder {
 public:
  TemporaryFolder() : m_Path(std::filesystem::temp_directory_path() / "client-XXXXXX") {
    if (!mkdtemp(m_Path.data())) std::abort();
  }
  ~TemporaryFolder() { std::filesystem::remove_all(m_Path); }
  TemporaryFolder(const TemporaryFolder&) = delete;
  TemporaryFolder& operator=(const TemporaryFolder&) = delete;

  const std::string& Path() const { return m_Path; }  // without a last '/'

 private:
  std::string m_Path;
};
