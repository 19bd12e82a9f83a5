#include "base/runTimeLog.h"

#include <ctime>

#include "base/client.h"
#include "core/text.h"

namespace {

constexpr const char* kBase = "runtime";
constexpr int kKept = 3;

}  // namespace

clsRunTimeLog::clsRunTimeLog() {
  if (host().app.GetPlatform() != Platform::Desktop) return;
  host().app.hooks.Log = [this](std::string_view line) { RunTimeLog(line); };
}

clsRunTimeLog::~clsRunTimeLog() { host().app.hooks.Log = nullptr; }

void clsRunTimeLog::Rotate() const {
  const auto name = [](int age) {
    return age == 0 ? text::Format("%s.log", {kBase}) : text::Format("%s_%d.log", {kBase, age});
  };
  for (int age = kKept; age > 0; --age) host().files.Rename(name(age - 1), name(age));
}

void clsRunTimeLog::RunTimeLog(std::string_view text) {
  if (!m_Begun) Rotate();
  m_Begun = true;
  const std::tm now = host().time.Local(host().time.Wall());
  char stamp[32];
  std::strftime(stamp, sizeof stamp, "%Y-%m-%d %H:%M:%S", &now);
  host().files.Append("runtime.log", text::Format("[%s]%s\n", {stamp, text}));
}
