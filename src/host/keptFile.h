#pragma once

#include <future>
#include <optional>
#include <string>

// A file that a program keeps up to date while it runs, readable to its owner only. That is the
// owner of the folder, also if root runs the program for once. One program has it at a time. It is
// replaced as a whole, in a thread of its own: no frame waits for the disk, and a crash leaves the
// old one.
class KeptFile {
 public:
  explicit KeptFile(std::string path);
  ~KeptFile();  // once all is written
  KeptFile(const KeptFile&) = delete;
  KeptFile& operator=(const KeptFile&) = delete;

  bool IsOurs() const { return m_IsOurs; }  // or another program's
  // What the program that has it says to the others.
  void SetNote(const std::string& note) const;
  std::string GetNote() const;

  // Nothing without such a file. One that is there and can't be read is an error, and so is one
  // that two programs could have at once.
  std::optional<std::string> Read() const;
  bool IsWriting() const;
  bool Write(std::string text);  // waits for the time before; false if that has failed
  bool MoveAside(const std::string& path) const;
  bool CopyAside(const std::string& path) const;

 private:
  const std::string m_Path;
  int m_Lock;
  bool m_IsOurs;
  std::size_t m_Written = 0;  // a digest of the last text
  std::future<bool> m_Writing;
};
