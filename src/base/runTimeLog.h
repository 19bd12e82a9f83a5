#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "base/module.h"

// The run-time log of the desktop build: every log line with its time, in "runtime.log" of the
// writable directory. The logs of the last three runs are kept as "runtime_1.log" and so on; one
// that grows too long counts as a run.
class clsRunTimeLog : public Module {
 public:
  clsRunTimeLog();
  ~clsRunTimeLog() override;

  void RunTimeLog(std::string_view text);

 private:
  void Rotate() const;

  std::size_t m_Length = 0;  // of this run's log
};
