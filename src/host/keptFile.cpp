#include "host/keptFile.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdio>
#include <fstream>
#include <functional>
#include <iterator>
#include <memory>
#include <utility>

#include "core/error.h"

namespace {

constexpr const char* kLock = ".lock";
constexpr int kOwnerOnly = 0600;

// Opens a file to write. Nobody but root can give one away, and nobody else has to.
int OpenOwn(const std::string& path, int flags) {
  const int handle = open(path.c_str(), flags | O_CREAT | O_CLOEXEC, kOwnerOnly);
  struct stat folder;
  if (handle >= 0 && stat(path.substr(0, path.rfind('/') + 1).c_str(), &folder) == 0) {
    std::ignore = fchown(handle, folder.st_uid, folder.st_gid);
  }
  return handle;
}

bool Replace(const std::string& path, const std::string& text) {
  const std::string draft = path + ".new";
  const int handle = OpenOwn(draft, O_WRONLY | O_TRUNC);
  if (handle < 0) return false;
  std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(fdopen(handle, "wb"), std::fclose);
  const bool isWhole = std::fwrite(text.data(), 1, text.size(), file.get()) == text.size() &&
                       std::fflush(file.get()) == 0 && fsync(handle) == 0;
  file.reset();
  return isWhole && std::rename(draft.c_str(), path.c_str()) == 0;
}

}  // namespace

KeptFile::KeptFile(std::string path)
    : m_Path(std::move(path)),
      m_Lock(OpenOwn(m_Path + kLock, O_RDONLY)),
      m_IsOurs(flock(m_Lock, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) {}

KeptFile::~KeptFile() {
  if (m_Writing.valid()) m_Writing.wait();
  close(m_Lock);
}

void KeptFile::SetNote(const std::string& note) const { std::ofstream(m_Path + kLock) << note; }

std::string KeptFile::GetNote() const {
  std::string note;
  std::getline(std::ifstream(m_Path + kLock), note);
  return note;
}

std::optional<std::string> KeptFile::Read() const {
  Assert(m_Lock >= 0, "cannot lock " + m_Path);
  errno = 0;
  std::ifstream file(m_Path, std::ios::binary);
  if (!file && errno == ENOENT) return {};
  std::string text(std::istreambuf_iterator(file), {});
  Assert(file.is_open() && !file.bad(), "cannot read " + m_Path);
  return text;
}

bool KeptFile::IsWriting() const {
  return m_Writing.valid() &&
         m_Writing.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

bool KeptFile::Write(std::string text) {
  const bool isDone = !m_Writing.valid() || m_Writing.get();
  const std::size_t digest = std::hash<std::string>()(text);
  if (std::exchange(m_Written, digest) == digest && isDone) return true;
  m_Writing = std::async(std::launch::async,
                         [path = m_Path, text = std::move(text)] { return Replace(path, text); });
  return isDone;
}

bool KeptFile::MoveAside(const std::string& path) const {
  return std::rename(m_Path.c_str(), path.c_str()) == 0;
}

bool KeptFile::CopyAside(const std::string& path) const {
  const std::string text = Read().value_or("");
  return !text.empty() && Replace(path, text);
}
