#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>

#include <filesystem>
#include <string>

#include "core/error.h"
#include "figures.h"

ColdStart MeasureColdStart() {
  const auto program = std::filesystem::canonical("/proc/self/exe").parent_path().parent_path();
  const std::string client = program / "client";
  const std::string data = program / "benchmarks/data";
  const char* const words[] = {client.c_str(), "--headless", "--frames",   "60",   "--package",
                               PACKAGE,        "--data",     data.c_str(), nullptr};
  long kilobytes = 0;
  const double seconds = MedianSeconds(15, [&] {
    std::filesystem::remove_all(data);
    posix_spawn_file_actions_t quiet;
    posix_spawn_file_actions_init(&quiet);
    posix_spawn_file_actions_addopen(&quiet, 1, "/dev/null", 1 /* write only */, 0);
    posix_spawn_file_actions_addopen(&quiet, 2, "/dev/null", 1, 0);
    pid_t child = 0;
    const int failed = posix_spawn(&child, client.c_str(), &quiet, nullptr,
                                   const_cast<char* const*>(words), environ);
    posix_spawn_file_actions_destroy(&quiet);
    Assert(failed == 0, "the client does not start");
    int status = 0;
    rusage used{};
    wait4(child, &status, 0, &used);
    Assert(status == 0, "the client failed");
    kilobytes = std::max(kilobytes, used.ru_maxrss);
  });
  return {seconds * 1000, static_cast<double>(kilobytes) / 1024};
}
