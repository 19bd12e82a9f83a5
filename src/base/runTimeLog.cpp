#include "base/runTimeLog.h"

#include <ctime>

#include "base/client.h"
#include "core/text.h"

namespace {

constexpr int kKept = 3;

// By the number of runs since.
std::string FileName(int age) {
  return age == 0 ? "runtime.log" : text::Format("runtime_%d.log", {age});
}

}  // namespace

clsRunTimeLog::clsRunTimeLog() {
  if (host().app.GetPlatform() != Platform::Desktop) return;
  // Each value of a line is followed by a tab, the last one too.
  host().app.hooks.Log = [this](std::string_view line) { RunTimeLog(PoolString(line) += '\t'); };
}

clsRunTimeLog::~clsRunTimeLog() { host().app.hooks.Log = nullptr; }

void clsRunTimeLog::Rotate() const {
  for (int age = kKept; age > 0; --age) host().files.Rename(FileName(age - 1), FileName(age));
}

void clsRunTimeLog::RunTimeLog(std::string_view text) {
  constexpr std::size_t kMostBytes = 16 << 20;
  if (m_Length > kMostBytes) m_Length = 0;
  if (m_Length == 0) Rotate();
  const std::tm now = host().time.Local(host().time.Wall());
  char stamp[32];
  std::strftime(stamp, sizeof stamp, "%Y-%m-%d %H:%M:%S", &now);
  const PoolString line = text::FormatInPlay("[%s]%s\n", {stamp, text});
  m_Length += line.size();
  host().files.Append(FileName(0), line);
}
