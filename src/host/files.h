#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The package, overlaid by the writable directory: reads see the writable copy first, changes act
// only there. Paths are relative with '/'; an absolute path, a drive letter, '..' or a backslash
// fails.
class Files {
 public:
  // `package` is a folder or a zip. The writable directory is made when it is missing.
  Files(const std::string& package, const std::string& writable);
  ~Files();
  Files(const Files&) = delete;
  Files& operator=(const Files&) = delete;

  static bool IsSafe(std::string_view path);

  std::optional<std::string> Read(const std::string& path) const;
  bool Exists(const std::string& path) const;
  std::vector<std::string> List(const std::string& folder) const;  // all files below it, sorted

  // Make missing folders. Write replaces the file as a whole: a crash leaves the old one.
  bool Write(const std::string& path, std::string_view text);
  bool Append(const std::string& path, std::string_view text);
  bool MakeDir(const std::string& path);
  // Missing sources are harmless; a rename replaces its target.
  bool Rename(const std::string& from, const std::string& to);
  bool Remove(const std::string& path);
  bool RemoveTree(const std::string& path);

  // One entry of an archive. False on a bad checksum or over 1 GiB; no half file stays.
  bool Unzip(const std::string& archive, const std::string& entry, const std::string& target);

  // 32 lower-case hexadecimal digits.
  std::optional<std::string> Md5File(const std::string& path) const;
  static std::string Md5(std::string_view text);

  std::optional<std::string> FullPath(const std::string& path) const;  // none inside an archive
  const std::string& WritableDir() const { return m_Writable; }        // ends with '/'

  void SetPathCache(bool on) { m_PathCache = on; }  // recorded
  bool HasPathCache() const { return m_PathCache; }

 private:
  std::string m_Package;
  std::string m_Writable;
  bool m_PathCache = true;
};
