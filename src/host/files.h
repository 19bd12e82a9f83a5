#pragma once

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct zip;

// The package, overlaid by the writable directory: reads see the writable copy first, changes act
// only there. Paths are relative with '/'; an absolute path, a drive letter, '..' or a backslash
// fails. Changes follow no link out of the writable directory.
class Files {
 public:
  // `package` is a folder or a zip, the writable directory is made when it is missing. Either may
  // be left empty: then there is nothing to read, or no place for changes.
  Files(const std::string& package, const std::string& writable);

  static bool IsSafe(std::string_view path);

  // Nothing without such a file. One that is there and cannot be read is an error, so that nobody
  // takes it for missing.
  std::optional<std::string> Read(const std::string& path) const;
  bool Exists(const std::string& path) const;  // as a file
  // All files below a folder as paths for Read, sorted.
  std::vector<std::string> List(const std::string& folder) const;
  // Those of the writable directory alone.
  std::vector<std::string> ListWritten(const std::string& folder) const;

  // Make missing folders. Write replaces the file as a whole: a crash leaves the old one.
  bool Write(const std::string& path, std::string_view text);
  bool Append(const std::string& path, std::string_view text);
  bool MakeDir(const std::string& path);
  // Replaces the target; false, and nothing changes, when there is no source.
  bool Rename(const std::string& from, const std::string& to);
  // True when the path is free afterwards.
  bool Remove(const std::string& path);
  bool RemoveTree(const std::string& path);

  // Takes away what keeps a file from standing there: a folder, or a file where it needs one.
  void ClearWayTo(const std::string& path);
  // These files of the package count as missing, in later runs too, until others are named.
  bool HidePackaged(const std::vector<std::string>& paths);

  // One entry of an archive that is a real file. False on a bad checksum or over so many bytes; no
  // half file stays.
  static constexpr std::uint64_t kMostUnpacked = 1 << 30;
  bool Unzip(const std::string& archive, const std::string& entry, const std::string& target,
             std::uint64_t most = kMostUnpacked);

  // All changes so far outlast a power cut. Without it even a renamed file may come back empty.
  bool Sync();
  std::uint64_t Room() const;  // free bytes
  // Whether since the last call something could not be written for want of room.
  bool TakeFull() { return std::exchange(m_IsFull, false); }

  // 32 lower-case hexadecimal digits.
  std::optional<std::string> Md5File(const std::string& path) const;
  static std::string Md5(std::string_view text);

  std::optional<std::string> FullPath(const std::string& path) const;  // none inside an archive
  std::string ShortPath(const std::string& full) const;          // the one that FullPath was given
  const std::string& WritableDir() const { return m_Writable; }  // ends with '/'

  void SetPathCache(bool on) { m_PathCache = on; }  // recorded
  bool HasPathCache() const { return m_PathCache; }

  // A file that is still being written. It takes its place as a whole or not at all.
  class Draft {
   public:
    Draft(Files& files, const std::string& path);
    ~Draft();
    Draft(const Draft&) = delete;
    Draft& operator=(const Draft&) = delete;

    bool Add(std::string_view bytes);
    bool Place();

   private:
    Files& m_Files;
    std::filesystem::path m_Target;
    std::filesystem::path m_Temporary;
    std::ofstream m_File;
  };

 private:
  struct CloseArchive {
    void operator()(zip* archive) const;
  };
  using Archive = std::unique_ptr<zip, CloseArchive>;

  static Archive OpenArchive(const std::string& path);
  // The real path for a change; empty when there must be none.
  std::filesystem::path PlaceOf(const std::string& path) const;

  bool IsHidden(const std::string& root, const std::string& path) const;
  void AddFilesIn(const std::string& root, const std::string& start,
                  std::set<std::string>& found) const;
  bool Note(bool isWritten);
  bool Move(const std::filesystem::path& from, const std::filesystem::path& to);

  std::string m_Writable;
  std::set<std::string> m_Hidden;
  std::vector<std::string> m_Folders;  // where reads look, in this order
  Archive m_Package;                   // and at last here, if the package is a zip
  int m_Drafts = 0;
  bool m_PathCache = true;
  bool m_IsFull = false;
};
