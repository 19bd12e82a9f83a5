#pragma once

#include <future>
#include <optional>
#include <string>

// A file that a program keeps up to date while it runs, readable to its owner only. One program has
// it at a time. It is replaced as a whole, in a thread of its own: no frame waits for the disk, and
// a crash leaves the old one.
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

  std::optional<std::string> Read() const;
  bool IsWriting() const;
  bool Write(std::string text);  // waits for the time before; false if that has failed
  bool MoveAside(const std::string& path) const;

 private:
  const std::string m_Path;
  int m_Lock;
  bool m_IsOurs;
  std::size_t m_Written = 0;  // a digest of the last text
  std::future<bool> m_Writing;
};
